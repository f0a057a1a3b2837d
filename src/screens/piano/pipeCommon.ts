/** Returns the first `len` characters of a text with an ellipsis, even if nothing was cut. No screen uses this. */
export function pipeCommon(value: string, len?: number): string {
  return value ? `${value.substring(0, len)}…` : ''
}
