import { ref } from 'vue'

/** For taps: runs what they set off, and ignores them until that has ended. One tap, one request. */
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
