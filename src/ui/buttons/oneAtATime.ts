import { ref } from 'vue'

/** Guards against double taps: runs an action, and ignores further calls until it has settled. */
export function oneAtATime() {
  const isBusy = ref(false)
  async function run(act: () => unknown) {
    if (isBusy.value) return
    isBusy.value = true
    try {
      await act()
    } finally {
      isBusy.value = false
    }
  }
  return { isBusy, run }
}
