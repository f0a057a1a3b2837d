import { watch } from 'vue'
import { orElse } from './slips'
import type { DeclaredScreen, FormField } from './metadata'

/** Gives fields their first values, now or when these arrive. The function that it gives ends the waiting. */
export function prefill(ctrl: DeclaredScreen): () => void {
  const endings = ctrl.fields.map((field) =>
    watch(
      () => firstValueOf(field),
      () => fill(field),
      { immediate: true, flush: 'sync' },
    ),
  )
  return () => endings.forEach((end) => end())
}

/** What the user has typed or chosen stays. */
export function fill(field: FormField) {
  const value = firstValueOf(field)
  if (value === undefined || field.value) return
  if (!field.info.dispLoader || typeof value !== 'object') field.value = value
  else field.setObjectValue(value ?? undefined)
  field.firstValue = field.value
}

function firstValueOf({ ctrl, info }: FormField): unknown {
  const startsNow = info.needDefault && (info.editor === 'date' || info.editor === 'datetime')
  const first = ctrl.definition.prefill?.[info.name] ?? (startsNow ? presentTime() : undefined)
  return typeof first === 'function' ? orElse(undefined, () => ctrl.evaluate(first)) : first
}

/** The digits are the clock time at UTC+8, where the schools are. */
function presentTime(): string {
  return new Date(Date.now() + 8 * 60 * 60 * 1000).toISOString()
}
