import { queue } from './queue'
import type { Row } from './records'
import type { Stored } from './stored'

/** Something that the app must still know after a restart. */
export interface Entry {
  what: string
  /** The phone's time, in milliseconds. */
  at: number
  /** When the entry expires, in milliseconds. Without it, the entry stays until `strike` deletes it. */
  until?: number
  note?: Row
  /** The user who wrote the entry, and the only one who finds it. Undefined while their account is not known yet. */
  owner?: string
}

/**
 * The persistent log of writes whose outcome the user has not seen yet, and of work that is not finished. It outlasts a
 * sign-out, because many users sign in again first when there is no response. It holds no password or key. It holds texts
 * that the user has typed only if they must be sent again.
 */
export class Notebook {
  /** Replaced by another object when the user signs out. */
  session = {}
  /** Runs reads and changes one after another, so that no change overwrites another. */
  private inTurn = queue()

  constructor(private stored: Stored) {}

  entries(): Promise<Entry[]> {
    return this.inTurn(async () => (await this.read()).own)
  }

  /** Returns the newest entry with this name, or the newest one for which the function returns true. */
  async find(wanted: string | ((entry: Entry) => boolean)): Promise<Entry | undefined> {
    const isWanted = typeof wanted === 'string' ? ({ what }: Entry) => what === wanted : wanted
    return (await this.entries()).findLast(isWanted)
  }

  /** Stores an entry, and replaces the one with the same name. */
  put<Kind extends Omit<Entry, 'at'>>(entry: Kind): Promise<void> {
    const noted = { at: Date.now(), ...entry }
    return this.change((entries) => [...entries.filter(({ what }) => what !== entry.what), noted])
  }

  strike(name: string): Promise<void> {
    return this.change((entries) => entries.filter(({ what }) => what !== name))
  }

  /** Ends the session at sign-out: deletes the entries without an owner, and drops changes that are still waiting. */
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
