import type { Api } from './api'
import type { Finding, Lost } from './finding'
import { noAnswerToRead as noAnswerSoFar } from './http'
import type { Entry, Notebook } from './notebook'
import { isEmpty, says, type Response, type Row } from './records'
import { NewDate } from './times'

/** A write whose outcome the user has not seen. It names what was written, but doesn't hold it. */
export interface Attempt extends Entry {
  /** The mark of all that the user has entered. */
  sent?: string
  /** The service that keeps what is written. */
  table?: string
  /** A success that came when the user had left. */
  answer?: object
}

export interface OnceOptions<Answer> {
  /** Another write of the same name but with another mark is not the same one. */
  sent?: string
  table?: string
  note?: Row
  /** Looks for an earlier attempt. Without it nothing can tell, and the user is asked before a repeat. */
  find?: (earlier: Lost) => Promise<Finding<Answer>>
  /** Can be made only once, such as a decision on one step. Once made, it stands in whatever is sent now. */
  isUnique?: boolean
  /** Known by a number of its own, such as the payment of one order, so that it means the same also much later. */
  isLasting?: boolean
  /** Whether an answer says what became of the write. By default it must have a `state` or a `resultCode`. */
  isClear?: (answer: Answer) => boolean
  /** Whether a clear answer says that the write was made. */
  isMade?: (answer: Answer) => boolean
  /** Whether anybody is still there to see the answer. */
  isSeen?: () => boolean
  /** What the user reads when no clear answer came and nothing can tell what became of the write. */
  silence?: string | (() => string)
}

/** Adds to the note of an attempt that is under way. */
export type Remember = (note: Row) => Promise<void>

/** The write may have arrived all the same, and whoever sends it again would have it stored twice. */
export const noAnswerToWrite = '没有收到答复，请先查看是否已经提交'
const stillUnderWay = '上一次提交还在处理中，请勿重复提交'

/** In milliseconds. Who writes the same again after this time has seen what became of the first, and means another. */
export const sameErrand = 10 * 60 * 1000

/**
 * Sends the writes that would count twice if they were sent twice: process starts, additions, orders, payments,
 * decisions. Each is noted before it leaves until its outcome was seen, so that a second try finds the first, from
 * whichever screen and also after a restart.
 *
 * An earlier one stands in for a new one only if it is the same in all that the user has entered and he hasn't seen
 * its answer. In every other case the new one is sent; where both could be the same, and nothing tells, he is asked.
 */
export class Attempts {
  private underWay = new Map<string, { sent?: string; end: Promise<unknown> }>()
  private answers = new Map<string, object>()

  constructor(
    private api: Api,
    private notebook: Notebook,
  ) {}

  /**
   * Sends a write, unless the same one is under way or turns out to have arrived: then that one's answer stands in.
   * Gives nothing without a clear answer, or when the user holds back; he has been told why.
   */
  async once<Answer extends object = Response>(
    what: string,
    send: (remember: Remember) => Promise<Answer | undefined>,
    options: OnceOptions<Answer> = {},
  ): Promise<Answer | undefined> {
    const { underWay } = this
    for (let other; (other = underWay.get(what));) {
      if (other.sent === options.sent) return void this.api.presentToast(stillUnderWay)
      await other.end // by which it is known what this one means
    }
    const work = this.sendUnlessMade(what, send, options)
    underWay.set(what, { sent: options.sent, end: work.catch(() => {}) })
    return work.finally(() => underWay.delete(what))
  }

  private async sendUnlessMade<Answer extends object>(
    what: string,
    send: (remember: Remember) => Promise<Answer | undefined>,
    options: OnceOptions<Answer>,
  ): Promise<Answer | undefined> {
    const earlier = await this.resume(what, options)
    return earlier === 'absent' ? this.send(what, send, options) : earlier?.answer
  }

  /** The answer of the same write, of which the user has read by now, or "absent" when this one may be sent. */
  async resume<Answer extends object = Response>(
    what: string,
    { sent, find, isUnique, isMade = hasSucceeded }: OnceOptions<Answer> = {},
  ): Promise<{ answer: Answer } | 'absent' | undefined> {
    const earlier: Attempt | undefined = await this.notebook.find(what)
    if (!earlier) return 'absent'
    const isSame = earlier.sent === sent
    if (earlier.answer && !isSame && !isUnique) return 'absent'
    const known = earlier.answer && { answer: earlier.answer as Answer }
    // What was answered may have come back since, such as a step that another approver has returned.
    const asks = find && (isUnique || !known)
    const found = asks ? await find(await this.lost(earlier)) : (known ?? 'unclear')
    if (!found) return void this.api.presentToast(noAnswerSoFar)
    if (found === 'absent') return 'absent'

    const time = timeOf(earlier)
    if (found !== 'unclear' && (isSame || isUnique)) {
      const what = isSame ? '没有重复提交' : '之后的修改没有提交'
      if (isMade(found.answer)) await this.tell(`${time} 的提交已经成功，${what}。`)
      await this.settle(earlier, found.answer)
      return found
    }
    const isThere = found === 'unclear' ? '没有收到答复，可能已经成功' : '已经成功，内容与这次不同'
    const message = `${time} 的提交${isThere}。仍要再次提交吗？`
    if (!(await this.api.alertTips({ message, yestext: '再次提交' }))) return undefined
    if (found === 'unclear') await this.notebook.strike(what)
    else await this.settle(earlier, found.answer)
    return 'absent'
  }

  /** Sends a write that is noted until its outcome was seen. Without an answer, what is found stands in. */
  async send<Answer extends object = Response>(
    what: string,
    send: (remember: Remember) => Promise<Answer | undefined>,
    {
      sent,
      table,
      note,
      find,
      isLasting,
      isClear = hasOutcome,
      isMade = hasSucceeded,
      isSeen = () => true,
      silence = noAnswerToWrite,
    }: OnceOptions<Answer> = {},
  ): Promise<Answer | undefined> {
    const { notebook, underWay: session } = this
    const at = Date.now()
    const attempt: Attempt = { what, sent, table, at, until: isLasting ? undefined : at + sameErrand, note }
    await notebook.put(attempt)
    const answer = await send((more) => {
      attempt.note = { ...attempt.note, ...more }
      return notebook.put(attempt)
    })
    if (session !== this.underWay) return undefined // signed out meanwhile
    if (answer && isClear(answer)) {
      if (isMade(answer)) await this.settle(attempt, answer, isSeen())
      else await notebook.strike(what)
      return answer
    }
    const found = find ? await find(await this.lost(attempt)) : 'unclear'
    if (typeof found === 'object') {
      await this.settle(attempt, found.answer, isSeen())
      return found.answer
    }
    // It stays noted even when it is absent: it may still be on its way, so the next try looks again.
    const unclear = typeof silence === 'function' ? silence() : silence
    await this.tell(found === 'absent' ? noAnswerSoFar : unclear)
    return undefined
  }

  /** What this write was answered when it was last sent with success, unless the app was started since. */
  lastAnswer<Answer extends object = Response>(what: string): Answer | undefined {
    return this.answers.get(what) as Answer | undefined
  }

  forget() {
    this.underWay = new Map()
    this.answers.clear()
    this.notebook.forget()
  }

  /** An attempt with what tells its row from those of other writes. */
  async lost(attempt: Attempt): Promise<Lost> {
    const names = new Set((await this.notebook.entries()).map(({ what }) => what))
    const isOfAnother = ({ id, proc_instance_no }: Row) =>
      [id, proc_instance_no].some((key) => !isEmpty(key) && names.has(rowName(attempt, key)))
    return { ...attempt, isOfAnother }
  }

  /** The outcome is known. The row that it names is no sign of a later write that gets lost. */
  private async settle(attempt: Attempt, answer: object, isSeen = true) {
    const { ids, proc_instance_no, resultCode } = answer as Response
    const key = ids?.[0]?.id ?? proc_instance_no ?? resultCode // a cart answers with the new id in `resultCode`
    this.answers.set(attempt.what, answer)
    const at = Date.now()
    if (attempt.table && !isEmpty(key))
      await this.notebook.put({ what: rowName(attempt, key), at, until: at + 2 * sameErrand })
    if (isSeen) await this.notebook.strike(attempt.what)
    else await this.notebook.put({ ...attempt, answer } as Entry)
  }

  private tell(message: string): Promise<void> {
    return this.api.alertSingleTips({ message, btntext: '确定' })
  }
}

const rowName = ({ table }: Attempt, key: unknown) => `row of ${table} ${key}`

const hasOutcome = ({ state, resultCode }: Response) => !!state || !!resultCode
const hasSucceeded = (answer: Response) => says(answer, 'SUCCESS') && !says(answer, 'FAILURE')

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
