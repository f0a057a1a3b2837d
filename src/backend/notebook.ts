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
  /** Nobody but him finds it. It is his from when his account is known. */
  owner?: string
}

/**
 * What is under way, half done or due, kept on the phone for when its user signs in again: that is what many try first
 * when an answer is missing. It holds no password or key.
 */
export class Notebook {
  /** Another one once the user has signed out. */
  session = {}
  /** Reads and changes, so that none is lost. */
  private inTurn = queue()

  constructor(private stored: Stored) {}

  entries(): Promise<Entry[]> {
    return this.inTurn(async () => (await this.read()).own)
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

  /** The user has signed out. What can't be told to be his goes with the session, and no change may bring it back. */
  forget() {
    this.session = {}
    void this.inTurn(async () => this.keep((await this.read()).all.filter(({ owner }) => owner)))
  }

  private async read() {
    const [school, number] = await Promise.all([
      this.stored.get('school_name'),
      this.stored.get('user_number'),
    ])
    const user = number && `${school} ${number}`
    const entries = await this.stored.rows<Entry>('write_attempts')
    const all = entries.filter(({ until = Infinity }) => Date.now() < until)
    return { user, all, own: all.filter(({ owner = user }) => owner === user) }
  }

  private change(edit: (entries: Entry[]) => Entry[]): Promise<void> {
    const { session } = this
    return this.inTurn(async () => {
      const { user, all, own } = await this.read()
      const others = all.filter((entry) => !own.includes(entry))
      const changed = edit(own).map((entry) => ({ ...entry, owner: user }))
      if (session === this.session) await this.keep([...others, ...changed])
    })
  }

  private keep(entries: Entry[]): Promise<unknown> {
    if (!entries.length) return this.stored.remove('write_attempts')
    return this.stored.set('write_attempts', JSON.stringify(entries))
  }
}
