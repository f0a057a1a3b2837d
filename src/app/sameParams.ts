import type { Row } from '../backend/records'

/**
 * Returns whether two taps have the same parameters. Each tap creates new ones, so objects and arrays are compared by
 * content, and callbacks by their source code. A screen, such as `previousPage`, equals only itself.
 */
export function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (typeof one === 'function' && typeof other === 'function') return String(one) === String(other)
  if (one instanceof Date && other instanceof Date) return one.getTime() === other.getTime()
  if (!isData(one) || !isData(other)) return false
  const keys = Object.keys(one)
  return keys.length === Object.keys(other).length && keys.every((key) => isSame(one[key], other[key]))
}

function isData(value: unknown): value is Row {
  return Array.isArray(value) || (!!value && Object.getPrototypeOf(value) === Object.prototype)
}
