import type { DictionaryCache } from '../backend/dictionary'
import type { Column, LoaderInfo } from './metadata'

// What the user reads for a stored value.

/** The word for the code of an option; any other value as it stands. */
export function wordFor(
  value: unknown,
  options: Column['options'] = [],
  dictionary?: DictionaryCache,
): unknown {
  if (typeof options === 'string') {
    const isListKnown = !!dictionary?.getDictOptions(options)
    return dictionary?.getDictDisp(options, value) || (isListKnown ? value : '') // the list may have lost it
  }
  return options.find((option) => String(option.value) === String(value))?.disp ?? value
}

/** A picker stores the first column of its `valueList` and shows the second. */
export function shownColumn({ valueList }: LoaderInfo): string {
  return valueList?.[1] ?? valueList?.[0] ?? ''
}
