export type Star = 'full' | 'half' | 'empty'

/** Five stars for a score; any fraction is half a star. A score that is missing or no number has none. */
export function starsOf(score: unknown): Star[] {
  const number = Number.parseFloat(String(score))
  if (Number.isNaN(number)) return []
  return [1, 2, 3, 4, 5].map((place) => (number >= place ? 'full' : number > place - 1 ? 'half' : 'empty'))
}
