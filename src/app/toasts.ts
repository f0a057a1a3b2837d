import { shallowReactive } from 'vue'

const fullTime = 2000

/** One short text at a time, above the bottom bar. */
export class Toasts {
  shown?: { text: string; isOutcome: boolean } = undefined
  /** The latest `mention`. It waits until the visible outcome has had its full time. */
  private waiting?: string
  private timer?: ReturnType<typeof setTimeout>

  constructor() {
    return shallowReactive(this)
  }

  /** Shows the outcome of a write, a payment or a check at once. A `mention` doesn't replace it. */
  tell(text: string) {
    this.show({ text, isOutcome: true })
  }

  /** Shows a message about a read. While an outcome is visible, the message waits. */
  mention(text: string) {
    if (this.shown?.isOutcome) this.waiting = text
    else this.show({ text, isOutcome: false })
  }

  /** Called when the app returns to the foreground. If the user may have missed the toast, its time starts again. */
  resume() {
    if (this.shown && !this.timer) this.show(this.shown)
  }

  private show(shown: Toasts['shown']) {
    clearTimeout(this.timer)
    this.shown = shown
    // If the app is in the background after half the time, the user may have missed the toast: it stays until `resume`.
    this.timer = setTimeout(() => {
      const isHidden = globalThis.document?.hidden
      this.timer = isHidden ? undefined : setTimeout(() => this.goOn(), fullTime / 2)
    }, fullTime / 2)
  }

  private goOn() {
    const text = this.waiting
    this.shown = this.waiting = undefined
    if (text) this.mention(text)
  }
}
