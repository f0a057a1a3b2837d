/** The first `len` characters of a text and an ellipsis, also where nothing was cut. */
export function pipeCommon(value: string, len?: number): string {
  return value ? `${value.substring(0, len)}…` : ''
}
