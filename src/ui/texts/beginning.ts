/** Returns the first characters of a text. An emoji counts as two, and is left out rather than cut in half. */
export const beginningOf = (text: string, length?: number): string =>
  text.slice(0, length).replace(/[\ud800-\udbff]$/, '')
