import type { Api } from './api'
import type { Attempt, Finding, Lost } from './finding'
import { morePatience, noAnswerToRead } from './http'
import type { Notebook } from './notebook'
import { queue } from './queue'
import { isEmpty, type Query, type Response, type Row } from './records'
import { NewDate } from './times'

/** Identifies a write that must not be stored twice, so that a duplicate is recognised. */
export interface Once {
  /**
   * The one thing that the write creates, such as "receipt of P7" for the parcel P7. Until the user has seen the
   * outcome of the first write, a second one is a duplicate, even with corrected input.
   */
  what?: string
  /** Instead of `what`: a kind of write, such as "order at M1" (default: `table`). Only equal input is a duplicate. */
  kind?: string
  /** The service that stores it. */
  table?: string
  /** Everything that the user has entered; by default the whole request. */
  entered?: unknown
  /** The data that `find` needs, also after a restart. */
  note?: Row
  /** Looks on the server for an earlier write that got no response. Without `find`, the user is asked instead. */
  find?: (earlier: Lost) => Promise<Finding>
  /** The user is neither told nor asked about an earlier write, for example because the app repeats it by itself. */
  inSilence?: true
}

/**
 * Notes the write in the notebook, with what is known about it so far. Called before each request that may carry out
 * the write. `false` deletes the note after a clear failure, before the user is asked to try again.
 */
export type Remember = (note?: Row | false) => Promise<void>
export type Send = (remember: Remember) => Promise<Response | undefined>

/** How to judge the answer to a write, and what to tell the user if there is none. */
interface Ending {
  /** Whether the answer says that the write was carried out; undefined if it doesn't tell. */
  isMade: (answer: Response) => boolean | undefined
  /** Whether the answer stays in the notebook for an identical write: the user may have left before it arrived. */
  keepsAnswer: () => boolean
  /** The message for the user if there is no clear answer. */
  silence: () => string
}

const stillUnderWay = '上一次提交还在处理中，请勿重复提交'

/** In milliseconds. After this time an identical write counts as new: the user has probably checked the first one. */
export const sameErrand = 10 * 60 * 1000
export const week = 7 * 24 * 60 * 60 * 1000

/**
 * Sends the writes that must not be stored twice: process starts, additions, orders, payments, decisions. Each is noted
 * in the notebook, the log of pending writes, before it is sent, and stays there until the user has seen its outcome.
 * So a retry finds the first write, from any screen and even after a restart.
 *
 * While a write is noted, a new one is a duplicate if the user has entered the same again, or if both create the same
 * single thing (`what`). A duplicate is sent only if the first write has not arrived. Otherwise it gets the answer to
 * the first. If it is unclear whether the two are the same, or whether the first has arrived, the user is asked.
 *
 * For more than one request:
 * - A write of several requests, such as a payment, is a function. It calls `remember` before each request leaves.
 * - Several writes that belong together go into one request. If they can't, a `Batch` notes which of them are stored.
 * - Follow-up work in the background, such as the shop's stock after a payment: `begin` sends it, and the next list
 *   continues it with `resume` (see `src/campus/orders/stock.ts`). If the response to the payment itself is lost, `begin`
 *   is never called. So the `note` of the payment contains the follow-up work, and the list looks for that too (see
 *   `resumeStock` in `src/screens/orders/returns.ts`).
 */
export class Attempts {
  private underWay = new Map<string, { mark?: string; end: Promise<unknown> }>()
  private finishing = new Map<string, Promise<Finding>>()
  private made = new Set<string>()
  private changes = new Map<string, ReturnType<typeof queue>>()

  constructor(
    private api: Api,
    private notebook: Notebook,
  ) {}

  /**
   * Sends a write, unless it duplicates one that has arrived: then resolves to the answer to that one. Resolves to
   * undefined if there is no clear answer, or nothing was sent. The user has then been told why.
   */
  async once(once: Once, send: Send, ending: Ending): Promise<Response | undefined> {
    const { underWay } = this
    const { what, mark } = attemptOf(once)
    for (let other; (other = underWay.get(what));) {
      if (other.mark === mark) return void this.api.presentToast(stillUnderWay)
      if (!once.inSilence) this.api.presentToast('上一次提交还在处理中，请稍候')
      await other.end // its outcome decides whether this one is a duplicate
    }
    const work = this.recall(once, ending).then((earlier) => {
      if (underWay !== this.underWay) return undefined // signed out: it would be sent as the next user
      return earlier === 'send' ? this.send(once, send, ending) : earlier
    })
    underWay.set(what, { mark, end: work.catch(() => {}) })
    return work.finally(() => underWay.delete(what))
  }

  /**
   * Sends a change only after an earlier change of the same rows has ended. Otherwise a slow server could store the
   * earlier one last, and so overwrite the user's correction.
   */
  change(query: Query): Promise<Response | undefined> {
    const rows = markOf([query.serviceName, query.condition])
    const inTurn = this.changes.get(rows) ?? queue()
    this.changes.set(rows, inTurn)
    const isHere = this.api.stay()
    return inTurn(async () => (isHere() ? this.api.post(query, morePatience) : undefined))
  }

  /** Returns whether a write with this `what` was completed since the app was started. */
  hasMade(what: string): boolean {
    return this.made.has(what)
  }

  /** Does the follow-up work of a write without telling the user. It stays noted until all of it is stored. */
  async begin(once: Once, work: (left: Lost) => Promise<Finding>): Promise<Finding> {
    const attempt = attemptOf(once)
    await this.notebook.put(attempt)
    return this.finish(attempt, async () => work(await this.lost(attempt)))
  }

  /**
   * Continues what a lost response or a restart has left unfinished, oldest first: writes whose outcome the user has
   * not seen, and follow-up work. Returns the outcome of each. An entry is deleted once its outcome is known.
   */
  async resume(
    isWanted: (left: Attempt) => boolean,
    work: (left: Lost) => Promise<Finding>,
  ): Promise<{ left: Attempt; found: Finding }[]> {
    const { session } = this.notebook
    const ends = []
    for (const left of (await this.notebook.entries()).filter(isWanted) as Attempt[]) {
      if (session !== this.notebook.session) break // signed out: the rest would be sent as the next user
      const find = async () => (left.answer ? { answer: left.answer } : work(await this.lost(left)))
      ends.push({ left, found: await this.finish(left, find) })
    }
    return ends
  }

  forget() {
    this.underWay = new Map()
    this.finishing = new Map()
    this.made.clear()
    this.changes.clear()
    this.notebook.forget()
  }

  /** Resolves to "send" if the write may be sent, to the earlier answer if it is a duplicate, else to undefined. */
  private async recall(once: Once, { isMade }: Ending): Promise<Response | 'send' | undefined> {
    const { what, mark } = attemptOf(once)
    const earlier: Attempt | undefined = await this.notebook.find(what)
    const isSame = earlier?.mark === mark
    const isMeant = isSame || !!once.what
    if (!earlier || (earlier.answer && !isMeant)) return 'send'

    const known: Finding = earlier.answer ? { answer: earlier.answer } : 'unclear'
    // A `what` is looked up again even if its answer is known: another approver may have returned the step since.
    const mayLook = once.find && (once.what || !earlier.answer)
    const found = mayLook ? await once.find!(await this.lost(earlier)) : known
    const answer = typeof found === 'object' ? found.answer : undefined
    const time = timeOf(earlier)
    const next = verdict(found, isMeant)
    if (next === 'wait') return void this.api.presentToast(noAnswerToRead)
    if (next === 'duplicate') {
      const isTold = isMade(answer!) && !once.inSilence
      const rest = isSame ? '没有重复提交' : '之后的修改没有提交'
      if (isTold) await this.tell(`${time} 的提交已经成功，${rest}。`)
      await this.settle(earlier, answer!)
      return isTold ? { ...answer, isTold, resultMessage: '' } : answer
    }
    if (next === 'ask' && !once.inSilence) {
      const isThere = answer ? '已经成功，内容可能与这次不同' : '没有收到答复，可能已经成功'
      const message = `${time} 的提交${isThere}。仍要再次提交吗？`
      if (!(await this.api.alertTips({ message, yestext: '再次提交' }))) return undefined
      await (answer ? this.settle(earlier, answer) : this.notebook.strike(what))
    }
    return 'send'
  }

  /** Notes and sends a write. If there is no response, looks on the server whether the write has arrived. */
  private async send(once: Once, send: Send, ending: Ending): Promise<Response | undefined> {
    const { notebook } = this
    const { session } = notebook
    let attempt: Attempt | undefined
    const answer = await send(async (note) => {
      if (note === false) return notebook.strike(attempt!.what)
      attempt = attemptOf({ ...once, note: { ...once.note, ...attempt?.note, ...note } })
      await notebook.put(attempt)
    })
    if (session !== notebook.session) return undefined // signed out meanwhile
    if (!attempt) return answer
    const isStored = answer && ending.isMade(answer)
    if (isStored === false) {
      await notebook.strike(attempt.what)
      return answer
    }
    const found = answer && isStored ? { answer } : await once.find?.(await this.lost(attempt, false))
    if (typeof found === 'object') {
      await this.settle(attempt, found.answer, ending.keepsAnswer())
      return found.answer
    }
    // Stays noted even if the server doesn't have it: the request may still arrive, so the next try looks again.
    await this.tell(found === 'absent' ? noAnswerToRead : ending.silence())
    return undefined
  }

  /** Returns the attempt with a check that excludes the rows of other writes. */
  private async lost(attempt: Attempt, isRepeat = true): Promise<Lost> {
    const names = new Set((await this.notebook.entries()).map(({ what }) => what))
    const isOfAnother = ({ id, proc_instance_no }: Row) =>
      [id, proc_instance_no].some((key) => !isEmpty(key) && names.has(rowName(attempt, key)))
    return { ...attempt, isRepeat, isOfAnother }
  }

  /** Ends an attempt whose outcome is known. Notes its row, which must not be taken for the row of a later write. */
  private async settle(attempt: Attempt, answer: Response, isKept = false) {
    const { ids, proc_instance_no, resultCode } = answer
    const key = ids?.[0]?.id ?? proc_instance_no ?? resultCode // a cart service returns the new id in `resultCode`
    this.made.add(attempt.what)
    const now = Date.now()
    if (attempt.table && !isEmpty(key))
      await this.notebook.put({ what: rowName(attempt, key), until: now + week })
    if (isKept) await this.notebook.put({ ...attempt, until: now + sameErrand, answer })
    else await this.notebook.strike(attempt.what)
  }

  /**
   * Runs `work` for an attempt, but never twice at the same time: a second call waits for the first and shares its
   * result. If the first has not found the write, the second looks again, because the write may have arrived since.
   */
  private finish(attempt: Attempt, work: () => Promise<Finding>): Promise<Finding> {
    const { finishing } = this
    const { what, at } = attempt
    const before = finishing.get(what)
    const run = async () => {
      const earlier = await before
      if (before && typeof earlier !== 'string') return earlier
      const found = await work()
      if (typeof found === 'object') await this.settle(attempt, found.answer)
      else if (found && Date.now() - at > sameErrand) await this.notebook.strike(what)
      return found
    }
    const end = run().finally(() => finishing.get(what) === end && finishing.delete(what))
    finishing.set(what, end)
    return end
  }

  /** Shows a message. It is empty if the user has already been told. */
  private async tell(message: string): Promise<void> {
    if (message) await this.api.alertSingleTips({ message, btntext: '确定' })
  }
}

/** Decides what to do with a new write when an earlier one is noted. `isMeant`: both are to create the same thing. */
function verdict(found: Finding, isMeant: boolean): 'send' | 'wait' | 'duplicate' | 'ask' {
  if (!found) return 'wait'
  if (found === 'absent') return 'send'
  return isMeant && found !== 'unclear' ? 'duplicate' : 'ask'
}

function attemptOf({ what, kind, table, entered, note }: Once): Attempt {
  const at = Date.now()
  const until = at + (what ? 52 * week : sameErrand)
  return { what: what ?? kind ?? table!, mark: markOf(entered), table, at, until, note }
}

const rowName = ({ table }: Attempt, key: unknown) => `row of ${table} ${key}`

/** "12-25 09:30", on the phone's clock, as the user remembers it. */
export function timeOf({ at }: Attempt): string {
  const time = new Date(at)
  return `${NewDate(6, time)} ${NewDate(3, time)}`
}

/**
 * Returns a hash of `content`, which is the same for equal contents. Ignores the columns `besides`, such as a time that
 * the app fills in by itself.
 */
export function markOf(content: unknown, besides: string[] = []): string {
  const text = JSON.stringify(content, (name, value) => (besides.includes(name) ? undefined : value)) ?? ''
  let [one, other] = [0xdeadbeef, 0x41c6ce57]
  for (const letter of text) {
    const code = letter.codePointAt(0)!
    one = Math.imul(one ^ code, 2654435761)
    other = Math.imul(other ^ code, 1597334677)
  }
  return [one, other].map((part) => (part >>> 0).toString(36)).join('')
}
