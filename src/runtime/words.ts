import type { DictionaryCache } from '../backend/dictionary'
import type { Column, LoaderInfo } from './metadata'

// The texts that the user sees for stored values.

/** Returns the text for the code of an option, or "" until the dictionary is known. Other values stay unchanged. */
export function wordFor(
  value: unknown,
  options: Column['options'] = [],
  dictionary?: DictionaryCache,
): unknown {
  if (typeof options === 'string') {
    const isListKnown = !!dictionary?.getDictOptions(options)
    return dictionary?.getDictDisp(options, value) || (isListKnown ? value : '') // the list may lack this code
  }
  return options.find((option) => String(option.value) === String(value))?.disp ?? value
}

/** A picker stores the first column of its `valueList` and shows the second. */
export function shownColumn({ valueList }: LoaderInfo): string {
  return valueList?.[1] ?? valueList?.[0] ?? ''
}
