/**
 * Returns the number that was meant in an input with the keys "numeric", "decimal" or "tel". Any other text stays as it
 * was typed, such as "1，2，3" or "约 20 人". Chinese keyboards can write "１２。５", and an iPhone that is set to a country
 * with a decimal comma has no key for a point. Numbers of cards are pasted with blanks, and those of mobile phones also
 * with hyphens, "+86" or invisible characters.
 */
export function meantBy(typed: string, keys: string): string {
  const plain = typed.replace(/[０-９．＋]/g, (wide) => wide.normalize('NFKC')).replace(/\p{Cf}/gu, '')
  const joined = plain.replace(/\s/g, '')
  const numbers: Record<string, string | undefined> = {
    numeric: /^\d+$/.exec(joined)?.[0],
    decimal: /^\d+(?:\.\d+|。\d+|,\d\d?)?$/.exec(plain.trim())?.[0].replace(/[。,]/, '.'),
    tel: /^(?:\+?86)?(1[3-9]\d{9})$/.exec(joined.replace(/\p{Pd}/gu, ''))?.[1],
  }
  return numbers[keys] ?? typed
}
