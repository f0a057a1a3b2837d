import type { Store } from './device'

/** For tests: a store in memory, where they can see what is kept. */
export function fakeStore(kept: Record<string, string> = {}): Store & { kept: Record<string, string> } {
  return {
    kept,
    get: async (key) => kept[key],
    set: async (key, value) => void (kept[key] = value),
    remove: async (key) => void delete kept[key],
  }
}
