import { watch } from 'vue'
import { schoolTime } from '../backend/times'
import { orElse } from './slips'
import type { DeclaredScreen, FormField } from './metadata'

/** Fills in the first values of all fields, at once or as soon as they are known. Returns a function that stops it. */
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

/** Fills in the first value of a field, unless the field already has a value. */
export function fill(field: FormField) {
  const value = firstValueOf(field)
  if (value === undefined || field.value) return
  if (!field.info.dispLoader || typeof value !== 'object') field.value = value
  else field.setObjectValue(value ?? undefined)
  field.firstValue = field.value
}

function firstValueOf({ ctrl, info }: FormField): unknown {
  const startsNow = info.needDefault && (info.editor === 'date' || info.editor === 'datetime')
  const first = ctrl.definition.prefill?.[info.name] ?? (startsNow ? schoolTime() : undefined)
  return typeof first === 'function' ? orElse(undefined, () => ctrl.evaluate(first)) : first
}
