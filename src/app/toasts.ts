import { shallowReactive } from 'vue'

const fullTime = 2000

/** One short text at a time, above the bottom bar. */
export class Toasts {
  shown?: { text: string; isOutcome: boolean } = undefined
  /** The latest remark that came while an outcome stood. */
  private waiting?: string
  private timer?: ReturnType<typeof setTimeout>

  constructor() {
    return shallowReactive(this)
  }

  /** What a write, a payment or a check has to say: it shows at once, and no remark replaces it. */
  tell(text: string) {
    this.show({ text, isOutcome: true })
  }

  /** What a read has to say. */
  mention(text: string) {
    if (this.shown?.isOutcome) this.waiting = text
    else this.show({ text, isOutcome: false })
  }

  /** The app is in sight again: what was told meanwhile stands its full time from now on. */
  resume() {
    if (this.shown && !this.timer) this.show(this.shown)
  }

  private show(shown: Toasts['shown']) {
    clearTimeout(this.timer)
    this.shown = shown
    // Who has had it in sight for half its time has read it. Otherwise it waits for `resume`.
    this.timer = setTimeout(() => {
      const isDark = globalThis.document?.hidden
      this.timer = isDark ? undefined : setTimeout(() => this.goOn(), fullTime / 2)
    }, fullTime / 2)
  }

  private goOn() {
    const text = this.waiting
    this.shown = this.waiting = undefined
    if (text) this.mention(text)
  }
}
