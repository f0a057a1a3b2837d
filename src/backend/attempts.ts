import type { Api } from './api'
import { says, type Response, type Row } from './records'
import type { Stored } from './stored'
import { NewDate } from './times'

/** A write without a clear answer so far. It names what was written, but doesn't hold it. */
export interface Attempt {
  what: string
  /** The phone's time, in milliseconds. */
  at: number
  /** What a second try needs, such as an order number or the step of a process. */
  note?: Row
}

/**
 * What became of an earlier attempt: its answer, or what stands in for it; "absent" when it surely never arrived;
 * "unclear" when nothing can tell. Nothing when the question itself got no answer.
 */
export type Finding<Answer> = { answer: Answer } | 'absent' | 'unclear' | undefined

export interface OnceOptions<Answer> {
  note?: Row
  /** Looks for an earlier attempt. Without it nothing can tell, and the user is asked before a repeat. */
  find?: (earlier: Attempt) => Promise<Finding<Answer>>
  /** Whether an answer says what became of the write. By default it must have a `state` or a `resultCode`. */
  isClear?: (answer: Answer) => boolean
  /** Whether a clear answer says that the write was made. By default it must not say "FAILURE". */
  isMade?: (answer: Answer) => boolean
  /** `answered` when the form was opened. A success since then, from another screen, stands for this write. */
  since?: number
  /** What the user reads when no clear answer came and nothing can tell what became of the write. */
  silence?: string | (() => string)
}

/** Adds to the note of an attempt that is under way. */
export type Remember = (note: Row) => Promise<void>

/** The write may have arrived all the same, and whoever sends it again would have it stored twice. */
export const noAnswerToWrite = '没有收到答复，请先查看是否已经提交'
const noAnswerSoFar = '没有收到答复，请稍候再试'
const stillUnderWay = '上一次提交还在处理中，请勿重复提交'

/**
 * Remembers the writes that would count twice if they were sent twice: process starts, additions, orders,
 * payments, decisions. Each is noted on the phone before it leaves and struck out by a clear answer, so that a
 * second try finds the first, from whichever screen and also after a restart.
 */
export class Attempts {
  private session = new Set<string>()
  /** What the same write was answered before: its row is no sign of a later one. */
  private answers = new Map<string, { answer: object; attempt: Attempt; turn: number }>()
  /** Those that the user has sent again although nobody knew how they had ended. */
  private repeated = new Map<string, Attempt>()
  /** How many writes have had a clear answer. */
  answered = 0
  private changes: Promise<unknown> = Promise.resolve()

  constructor(
    private api: Api,
    private stored: Stored,
  ) {}

  /**
   * Sends a write, unless the same one is under way or turns out to have arrived before: then that one's answer
   * stands in. Gives nothing without a clear answer, or when the user holds back; he has been told why.
   */
  async once<Answer extends object = Response>(
    what: string,
    send: (remember: Remember) => Promise<Answer | undefined>,
    options: OnceOptions<Answer> = {},
  ): Promise<Answer | undefined> {
    const { session: underWay } = this
    if (underWay.has(what)) return void this.api.presentToast(stillUnderWay)
    underWay.add(what)
    try {
      const earlier = await this.resume(what, options.find)
      if (earlier !== 'absent') return earlier?.answer
      return (await this.madeElsewhere<Answer>(what, options)) ?? (await this.send(what, send, options))
    } finally {
      underWay.delete(what)
    }
  }

  /**
   * What became of an earlier attempt: its answer, of which the user has read by now, or "absent" when the write may
   * be sent. Nothing when he holds back, or when the question got no answer.
   */
  async resume<Answer extends object = Response>(
    what: string,
    find?: OnceOptions<Answer>['find'],
  ): Promise<{ answer: Answer } | 'absent' | undefined> {
    const earlier = await this.earlier(what)
    if (!earlier) return 'absent'
    const found = find ? await find(earlier) : 'unclear'
    if (!found) return void this.api.presentToast(noAnswerSoFar)
    if (typeof found === 'object') {
      await this.tellSuccess(earlier)
      return { answer: await this.settled(earlier, found.answer) }
    }
    if (found === 'unclear' && !(await this.mayRepeat(earlier))) return undefined
    if (found === 'unclear') this.repeated.set(what, earlier)
    return 'absent'
  }

  /** Sends a write that is noted until its clear answer. Without one, what is found stands in, or the user is told. */
  async send<Answer extends object = Response>(
    what: string,
    send: (remember: Remember) => Promise<Answer | undefined>,
    {
      note,
      find,
      isClear = hasOutcome,
      isMade = (answer) => !says(answer, 'FAILURE'),
      silence = noAnswerToWrite,
    }: OnceOptions<Answer> = {},
  ): Promise<Answer | undefined> {
    const { session } = this
    let attempt = await this.remember(what, note)
    const answer = await send(
      async (more) => void (attempt = await this.remember(what, { ...attempt.note, ...more })),
    )
    if (session !== this.session) return undefined // signed out meanwhile
    if (answer && isClear(answer)) return this.settled(attempt, answer, isMade(answer))

    const found = find ? await find(attempt) : 'unclear'
    if (typeof found === 'object') return this.settled(attempt, found.answer)
    // It stays noted even when it is absent: it may still be on its way, so the next try looks again.
    const unclear = typeof silence === 'function' ? silence() : silence
    await this.tell(found === 'absent' ? noAnswerSoFar : unclear)
    return undefined
  }

  /** The attempt at this write that is still unclear, by its name or by its note. */
  async earlier(what: string | ((attempt: Attempt) => boolean)): Promise<Attempt | undefined> {
    await this.changes
    const isWanted = typeof what === 'string' ? (attempt: Attempt) => attempt.what === what : what
    return (await this.stored.rows<Attempt>('write_attempts')).find(isWanted)
  }

  /** What became of the write is known. */
  settle(what: string): Promise<void> {
    return this.change((attempts) => attempts.filter((attempt) => attempt.what !== what))
  }

  /** What this write was answered when it was last sent with success, unless the app was started since. */
  lastAnswer<Answer extends object = Response>(what: string): Answer | undefined {
    return this.answers.get(what)?.answer as Answer | undefined
  }

  /** The record belongs to the user, and goes with his session. */
  forget() {
    this.session = new Set()
    this.answers.clear()
    this.repeated.clear()
  }

  /** A repeat that was not made says nothing about the attempt before it, which stays unclear. */
  private async settled<Answer extends object>(
    attempt: Attempt,
    answer: Answer,
    isMade = true,
  ): Promise<Answer> {
    const before = this.repeated.get(attempt.what)
    if (isMade || !before) await this.settle(attempt.what)
    else await this.keep(before)
    if (isMade) this.repeated.delete(attempt.what)
    this.answers.set(attempt.what, { answer, attempt, turn: ++this.answered })
    return answer
  }

  /** A form that was opened while the first one was still under way doesn't know how that has ended. */
  private async madeElsewhere<Answer extends object>(
    what: string,
    { since = Infinity }: OnceOptions<Answer>,
  ): Promise<Answer | undefined> {
    const made = this.answers.get(what)
    if (!made || made.turn <= since || says(made.answer, 'FAILURE')) return undefined
    await this.tellSuccess(made.attempt)
    return made.answer as Answer
  }

  /** Notes an attempt, in place of an earlier one of that name. */
  async remember(what: string, note?: Row): Promise<Attempt> {
    const attempt = { what, at: Date.now(), note }
    await this.keep(attempt)
    return attempt
  }

  private keep(attempt: Attempt): Promise<void> {
    return this.change((attempts) => [...attempts.filter(({ what }) => what !== attempt.what), attempt])
  }

  /** One change after the other, so that none is lost. */
  private change(edit: (attempts: Attempt[]) => Attempt[]): Promise<void> {
    const { session, stored } = this
    const changed = this.changes.then(async () => {
      if (session !== this.session) return
      const attempts = edit(await stored.rows<Attempt>('write_attempts'))
      await stored.set('write_attempts', JSON.stringify(attempts))
    })
    this.changes = changed.catch(() => {})
    return changed
  }

  private mayRepeat(earlier: Attempt): Promise<boolean> {
    const message = `${timeOf(earlier)} 的提交没有收到答复，可能已经成功。仍要再次提交吗？`
    return this.api.alertTips({ message, yestext: '再次提交' })
  }

  private tellSuccess(earlier: Attempt): Promise<void> {
    return this.tell(`${timeOf(earlier)} 的提交已经成功，没有重复提交。`)
  }

  private tell(message: string): Promise<void> {
    return this.api.alertSingleTips({ message, btntext: '确定' })
  }
}

const hasOutcome = ({ state, resultCode }: Response) => !!state || !!resultCode

/** "12-25 09:30", on the phone's clock, as the user remembers it. */
export function timeOf({ at }: Attempt): string {
  const time = new Date(at)
  return `${NewDate(6, time)} ${NewDate(3, time)}`
}

/** Names a content without holding it: two values that read the same have the same mark. `read` tells what counts. */
export function markOf(content: unknown, read = (_name: string, value: unknown): unknown => value): string {
  const text = JSON.stringify(content, read) ?? ''
  let [one, other] = [0xdeadbeef, 0x41c6ce57]
  for (const letter of text) {
    const code = letter.codePointAt(0)!
    one = Math.imul(one ^ code, 2654435761)
    other = Math.imul(other ^ code, 1597334677)
  }
  return [one, other].map((part) => (part >>> 0).toString(36)).join('')
}
