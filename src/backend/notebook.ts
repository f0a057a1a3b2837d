import { queue } from './queue'
import type { Row } from './records'
import type { Stored } from './stored'

/** Something that the app must still know after a restart. */
export interface Entry {
  what: string
  /** The phone's time, in milliseconds. */
  at: number
  /** It is forgotten then. Without it, only when it is struck out. */
  until?: number
  note?: Row
}

/**
 * What is under way, half done or due, kept on the phone. It belongs to the user and goes with his session, and
 * holds no password or key.
 */
export class Notebook {
  /** Another one once the user has signed out. */
  session = {}
  /** Reads and changes, so that none is lost. */
  private inTurn = queue()

  constructor(private stored: Stored) {}

  entries(): Promise<Entry[]> {
    return this.inTurn(() => this.read())
  }

  /** The newest entry of this name, or the newest that passes. */
  async find(wanted: string | ((entry: Entry) => boolean)): Promise<Entry | undefined> {
    const isWanted = typeof wanted === 'string' ? ({ what }: Entry) => what === wanted : wanted
    return (await this.entries()).findLast(isWanted)
  }

  /** Notes something, in place of what is noted under that name. */
  put<Kind extends Omit<Entry, 'at'>>(entry: Kind): Promise<void> {
    const noted = { at: Date.now(), ...entry }
    return this.change((entries) => [...entries.filter(({ what }) => what !== entry.what), noted])
  }

  strike(name: string): Promise<void> {
    return this.change((entries) => entries.filter(({ what }) => what !== name))
  }

  /** The session has ended, and with it what is stored. A change that is under way must not bring it back. */
  forget() {
    this.session = {}
  }

  private async read(): Promise<Entry[]> {
    const entries = await this.stored.rows<Entry>('write_attempts')
    return entries.filter(({ until = Infinity }) => Date.now() < until)
  }

  private change(edit: (entries: Entry[]) => Entry[]): Promise<void> {
    const { session, stored } = this
    return this.inTurn(async () => {
      const entries = edit(await this.read())
      if (session === this.session) await stored.set('write_attempts', JSON.stringify(entries))
    })
  }
}
