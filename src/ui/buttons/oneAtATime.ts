import { computed, reactive } from 'vue'

/**
 * Guards against double taps: runs an action, and ignores further calls until it has settled. Where one guard serves
 * several actions, `name` tells them apart.
 */
export function oneAtATime() {
  const underWay = reactive(new Set<string>())
  async function run<Result>(act: () => Result, name = ''): Promise<Awaited<Result> | undefined> {
    if (underWay.has(name)) return undefined
    underWay.add(name)
    try {
      return await act()
    } finally {
      underWay.delete(name)
    }
  }
  return { isBusy: computed(() => underWay.size > 0), run }
}
