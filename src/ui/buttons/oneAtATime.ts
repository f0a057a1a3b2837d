import { ref } from 'vue'

/** Guards against double taps: runs an action, and ignores further calls until it has settled. */
export function oneAtATime() {
  const isBusy = ref(false)
  async function run<Result>(act: () => Result): Promise<Awaited<Result> | undefined> {
    if (isBusy.value) return undefined
    isBusy.value = true
    try {
      return await act()
    } finally {
      isBusy.value = false
    }
  }
  return { isBusy, run }
}
