/**
 * Returns the number that was meant in an input with the keys "numeric", "decimal" or "tel". Chinese keyboards can write
 * "１２。５", and an iPhone that is set to a country with a decimal comma has no key for a point. Mobile numbers are pasted
 * with blanks, hyphens, "+86" or invisible characters; other texts with the keys "tel" stay as they are.
 */
export function meantBy(typed: string, keys: string): string {
  const plain = typed.normalize('NFKC').replace(/[\s\p{Cf}]/gu, '')
  if (keys === 'tel') return /^(?:\+?86)?(1\d{10})$/.exec(plain.replaceAll('-', ''))?.[1] ?? typed
  return ['numeric', 'decimal'].includes(keys) ? plain.replace(/^(\d+)(?:。|,(?=\d{1,2}$))/, '$1.') : typed
}
