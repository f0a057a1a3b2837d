import { reactive } from 'vue'
import type { Notebook } from './notebook'
import type { Row } from './records'
import type { Outcome } from './writes'

/**
 * Writes that belong together, such as an evaluation and the mark that there is one. What the server has stored is
 * noted on the phone, so that a further try sends only the rest, also from a screen that was opened anew.
 */
export class Batch {
  done: string[] = []
  /** What holds for all of them, such as whether they name their author, or the values of a form that was left. */
  common: Row = {}

  constructor(
    private notebook: Notebook,
    private what: string,
  ) {
    return reactive(this) as this
  }

  has(name: string): boolean {
    return this.done.includes(name)
  }

  /** Finds what an earlier screen has left half done. */
  async resume(): Promise<void> {
    const earlier = await this.notebook.find(this.what)
    this.done = earlier?.note?.done ?? []
    this.common = earlier?.note?.common ?? {}
  }

  /** True once the server has stored the step, now or before. */
  async take(name: string, send: () => Promise<Outcome>): Promise<boolean> {
    if (this.has(name)) return true
    const { isStored } = await send()
    if (!isStored) return false
    this.done = [...this.done, name]
    await this.notebook.put({ what: this.what, note: { done: this.done, common: this.common } })
    return true
  }

  /** All of it is stored. */
  async finish(): Promise<void> {
    await this.notebook.strike(this.what)
  }
}
