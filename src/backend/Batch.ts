import { reactive } from 'vue'
import type { Notebook } from './notebook'
import type { Row } from './records'
import type { Outcome } from './writes'

/**
 * Several writes that belong together, such as the scores for a shop and for its goods. The steps that the server has
 * stored are noted on the phone, so that a retry sends only the rest, even from a newly opened screen.
 */
export class Batch {
  done: string[] = []
  /** Values that all steps share, such as whether the author stays anonymous. */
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

  /** Loads the steps that an earlier screen has already stored. */
  async resume(): Promise<void> {
    const earlier = await this.notebook.find(this.what)
    this.done = earlier?.note?.done ?? []
    this.common = earlier?.note?.common ?? {}
  }

  /** Sends a step unless it is already stored. Resolves to true if the server has stored it, now or earlier. */
  async take(name: string, send: () => Promise<Outcome>): Promise<boolean> {
    if (this.has(name)) return true
    const { isStored } = await send()
    if (!isStored) return false
    this.done = [...this.done, name]
    await this.notebook.put({ what: this.what, note: { done: this.done, common: this.common } })
    return true
  }

  /** Deletes the note. Called once all steps are stored. */
  async finish(): Promise<void> {
    await this.notebook.strike(this.what)
  }
}
