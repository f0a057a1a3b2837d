import type { Api } from './api'
import type { Attempt, Finding, Lost } from './finding'
import { morePatience, noAnswerToRead } from './http'
import type { Notebook } from './notebook'
import { queue } from './queue'
import { isEmpty, type Query, type Response, type Row } from './records'
import { NewDate } from './times'

/** How a write that counts twice when it is sent twice is known again. */
export interface Once {
  /** The one thing that it makes, such as "receipt of P7". Until its outcome was seen, it stands in for any other. */
  what?: string
  /** Or what it is one of, such as "order at M1". They differ by what was entered. By default it is one of its table. */
  kind?: string
  /** The service that keeps it. */
  table?: string
  /** All that the user has entered; by default the whole request. */
  entered?: unknown
  /** What `find` has to know, also after a restart. */
  note?: Row
  /** Looks for an earlier one. Without it nothing can tell, and the user is asked before a repeat. */
  find?: (earlier: Lost) => Promise<Finding>
  /** The app repeats it by itself, so that nobody is told of an earlier one. */
  inSilence?: true
}

/**
 * Notes the write, and what is known of it by now. Called before each request that may carry it out, and with `false`
 * when it clearly was not, by whoever may take his time before he tries again.
 */
export type Remember = (note?: Row | false) => Promise<void>
export type Send = (remember: Remember) => Promise<Response | undefined>

/** How a write ends. */
interface Ending {
  /** Whether an answer says that the write was made; nothing when it says neither that nor the opposite. */
  isMade: (answer: Response) => boolean | undefined
  /** Whether the answer stays noted, for who sends the same again. */
  keepsAnswer: () => boolean
  /** What the user reads without a clear answer. */
  silence: () => string
}

const stillUnderWay = '上一次提交还在处理中，请勿重复提交'

/** In milliseconds. Who writes the same again after this time has seen what became of the first, and means another. */
export const sameErrand = 10 * 60 * 1000
export const week = 7 * 24 * 60 * 60 * 1000

/**
 * Sends the writes that would count twice if they were sent twice: process starts, additions, orders, payments,
 * decisions. Each is noted before it leaves until its outcome was seen, so that a second try finds the first, from
 * whichever screen and also after a restart.
 *
 * An earlier one stands in for a new one only if he hasn't seen its answer, and it is the same in all that he has
 * entered, or makes the one thing that can be made only once. Otherwise the new one is sent; where both could be the
 * same, and nothing tells, he is asked.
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
   * Sends a write, unless the same one is under way or turns out to have arrived: then that one's answer stands in.
   * Gives nothing without a clear answer, or when the user holds back; he has been told why.
   */
  async once(once: Once, send: Send, ending: Ending): Promise<Response | undefined> {
    const { underWay } = this
    const { what, mark } = attemptOf(once)
    for (let other; (other = underWay.get(what));) {
      if (other.mark === mark) return void this.api.presentToast(stillUnderWay)
      if (!once.inSilence) this.api.presentToast('上一次提交还在处理中，请稍候')
      await other.end // by which it is known what this one means
    }
    const work = this.recall(once, ending).then((earlier) => {
      if (underWay !== this.underWay) return undefined // signed out: it would go out in the next user's name
      return earlier === 'send' ? this.send(once, send, ending) : earlier
    })
    underWay.set(what, { mark, end: work.catch(() => {}) })
    return work.finally(() => underWay.delete(what))
  }

  /**
   * Sends a change once an earlier one of the same rows has ended: he may have left its form, and a slow server would
   * store it after his correction.
   */
  change(query: Query): Promise<Response | undefined> {
    const rows = markOf([query.serviceName, query.condition])
    const inTurn = this.changes.get(rows) ?? queue()
    this.changes.set(rows, inTurn)
    const isHere = this.api.stay()
    return inTurn(async () => (isHere() ? this.api.post(query, morePatience) : undefined))
  }

  /** Whether this one thing was made since the app was started. */
  hasMade(what: string): boolean {
    return this.made.has(what)
  }

  /** Does what follows a write. It stays noted until all of it is stored, and nobody is asked or told. */
  async begin(once: Once, work: (left: Lost) => Promise<Finding>): Promise<Finding> {
    const attempt = attemptOf(once)
    await this.notebook.put(attempt)
    return this.finish(attempt, async () => work(await this.lost(attempt)))
  }

  /**
   * Goes on with what a lost answer or a restart has left, the oldest first: writes whose outcome the user has not
   * seen, and what follows a write. Gives what became of each. Once that is known, it is forgotten.
   */
  async resume(
    isWanted: (left: Attempt) => boolean,
    work: (left: Lost) => Promise<Finding>,
  ): Promise<{ left: Attempt; found: Finding }[]> {
    const { session } = this.notebook
    const ends = []
    for (const left of (await this.notebook.entries()).filter(isWanted) as Attempt[]) {
      if (session !== this.notebook.session) break // the rest would be sent in the name of the next user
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

  /** "send" when this one may go, else the answer of an earlier one that stands in. The user has read of it by now. */
  private async recall(once: Once, { isMade }: Ending): Promise<Response | 'send' | undefined> {
    const { what, mark } = attemptOf(once)
    const earlier: Attempt | undefined = await this.notebook.find(what)
    const isSame = earlier?.mark === mark
    const isMeant = isSame || !!once.what
    if (!earlier || (earlier.answer && !isMeant)) return 'send'

    const known: Finding = earlier.answer ? { answer: earlier.answer } : 'unclear'
    // What was answered may have come back since, such as a step that another approver has returned.
    const mayLook = once.find && (once.what || !earlier.answer)
    const found = mayLook ? await once.find!(await this.lost(earlier)) : known
    const answer = typeof found === 'object' ? found.answer : undefined
    const time = timeOf(earlier)
    const next = verdict(found, isMeant)
    if (next === 'wait') return void this.api.presentToast(noAnswerToRead)
    if (next === 'stand in') {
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

  /** Sends a write that is noted until its outcome was seen. Without an answer, what is found stands in. */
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
    // It stays noted even when it is absent: it may still be on its way, so the next try looks again.
    await this.tell(found === 'absent' ? noAnswerToRead : ending.silence())
    return undefined
  }

  /** An attempt with what tells its row from those of other writes. */
  private async lost(attempt: Attempt, isRepeat = true): Promise<Lost> {
    const names = new Set((await this.notebook.entries()).map(({ what }) => what))
    const isOfAnother = ({ id, proc_instance_no }: Row) =>
      [id, proc_instance_no].some((key) => !isEmpty(key) && names.has(rowName(attempt, key)))
    return { ...attempt, isRepeat, isOfAnother }
  }

  /** The outcome is known. The row that it names is no sign of a later write that gets lost. */
  private async settle(attempt: Attempt, answer: Response, isKept = false) {
    const { ids, proc_instance_no, resultCode } = answer
    const key = ids?.[0]?.id ?? proc_instance_no ?? resultCode // a cart answers with the new id in `resultCode`
    this.made.add(attempt.what)
    const now = Date.now()
    if (attempt.table && !isEmpty(key))
      await this.notebook.put({ what: rowName(attempt, key), until: now + week })
    if (isKept) await this.notebook.put({ ...attempt, until: now + sameErrand, answer })
    else await this.notebook.strike(attempt.what)
  }

  /** Whoever comes while the same is under way gets what comes of it. What it has not found may be there by now. */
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

  /** An empty text says that the user has read it by then. */
  private async tell(message: string): Promise<void> {
    if (message) await this.api.alertSingleTips({ message, btntext: '确定' })
  }
}

/** What an earlier write, of which this is known, means for the next. `isMeant` says that they make the same thing. */
function verdict(found: Finding, isMeant: boolean): 'send' | 'wait' | 'stand in' | 'ask' {
  if (!found) return 'wait'
  if (found === 'absent') return 'send'
  return isMeant && found !== 'unclear' ? 'stand in' : 'ask'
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
 * Names a content without holding it: two values that read the same have the same mark. The columns `besides` don't
 * count, such as a time that the app fills in by itself.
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
