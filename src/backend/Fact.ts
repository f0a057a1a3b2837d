import { reactive } from 'vue'
import { noAnswerToRead } from './http'
import { isAnswered, type Response } from './records'

export type ListStatus = 'loading' | 'list' | 'catch'

/** The rows of an answer, as its read types them. */
export type RowsOf<Answer> = Answer extends { data?: (infer Kept)[] } ? Kept[] : never

export interface Manner<Answer, Value, Before> {
  /** What is kept of an answer; by default its rows. */
  as?: (answer: Answer) => Value
  /** The fact that has to be known first. Each time it is, this one asks with its value. */
  after?: Fact<Before>
  /** Called with each accepted answer, and when none came, for a toast or another read. */
  onAnswer?: (answer: Answer | undefined) => void
  /**
   * A refusal counts as an answer without rows: it may last, and a retry would bring nothing. What is known already
   * outlives it.
   */
  takesRefusal?: boolean
  /** Asked only on `refresh`, not as soon as its screen opens. */
  isOnDemand?: boolean
}

/** `isWanted` turns false once a newer question has been asked, or the screen was left. */
export type Ask<Answer, Before> = (before: Before, isWanted: () => boolean) => Promise<Answer | undefined>

/**
 * What a server was asked, and how that stands: being asked, known or failed. No answer (undefined) and a refusal
 * are failures; finding nothing is an answer. An overtaken answer is dropped.
 */
export class Fact<Value> {
  /** Undefined until it `isKnown`. Stays while it is asked again. */
  value?: Value = undefined
  isKnown = false
  /** The last read failed, so `value` may be out of date. */
  isStale = false
  private progress: ListStatus = 'loading'
  private turn = 0
  private pending?: Promise<void> = undefined
  private followers: Fact<unknown>[] = []

  private constructor(
    private ask: Ask<Response, unknown>,
    private manner: Manner<Response, Value, unknown>,
  ) {}

  static of<Answer, Before = void, Value = RowsOf<Answer>>(
    ask: Ask<Answer, Before>,
    manner: Manner<Answer, Value, Before> = {},
  ): Fact<Value> {
    const fact = reactive(
      new Fact<Value>(ask as Ask<Response, unknown>, manner as Manner<Response, Value, unknown>),
    ) as Fact<Value>
    manner.after?.followers.push(fact)
    return fact
  }

  /** "list" once an answer has come, "catch" after a failure. */
  get status(): ListStatus {
    const { after } = this.manner
    return after && !after.isKnown ? after.status : this.progress
  }

  /** The last read failed, whether or not an older value is known. */
  get hasFailed(): boolean {
    return this.isStale || this.status === 'catch'
  }

  /** For whoever opens the screen. */
  begin() {
    const { isOnDemand, after } = this.manner
    if (!isOnDemand && !after && !this.pending) void this.refresh()
  }

  /** Asks again, and then what follows from it. The old value stays until the answer, unless `isOther`. */
  refresh({ isOther = false } = {}): Promise<void> {
    return (this.pending = this.read(isOther))
  }

  /** The value once the read that is under way has ended. What has failed is asked again. */
  async known(): Promise<Value | undefined> {
    const { after } = this.manner
    if (after && !after.isKnown)
      await after.known() // which asks this one as well
    else if (!this.isKnown) await (this.status === 'catch' ? this.retry() : (this.pending ?? this.refresh()))
    if (!this.isKnown) await this.settled() // a newer read may have overtaken that one
    return this.value
  }

  /** The value as it is now. Nothing when the read failed, was overtaken or has outlived its screen. */
  async fresh(): Promise<Value | undefined> {
    const reading = this.refresh()
    const { turn } = this
    await reading
    return turn === this.turn && !this.hasFailed ? this.value : undefined
  }

  /** Waits for the newest read that is under way, also when the value is known. */
  async settled(): Promise<void> {
    for (let awaited; awaited !== this.pending;) await (awaited = this.pending)
  }

  private async read(isOther: boolean): Promise<void> {
    if (isOther) this.forget()
    const { after, as = rowsIn, onAnswer, takesRefusal } = this.manner
    if (after && !after.isKnown) return
    const turn = ++this.turn
    const isWanted = () => turn === this.turn
    this.progress = 'loading'
    let answer: Response | undefined
    try {
      answer = await this.ask(after?.value, isWanted)
      if (!isWanted()) return
      if (isAnswered(answer)) this.take(as(answer) as Value)
      else if (answer && takesRefusal) this.take(this.isKnown ? this.value! : (as(answer) as Value))
      else this.fail()
    } catch (error) {
      if (isWanted()) this.fail() // or the screen would wait for ever
      throw error
    }
    onAnswer?.(answer)
    if (this.isKnown && !this.isStale)
      await Promise.all(this.followers.map((next) => next.refresh({ isOther })))
  }

  /** What a tap on a panel does: asks again, beginning with the first that failed. */
  retry(): Promise<void> {
    const { after } = this.manner
    return after && (!after.isKnown || after.isStale) ? after.retry() : this.refresh()
  }

  /** Takes what is known without asking: a cached row, or what the user has just chosen or stored. */
  set(value: Value) {
    this.turn++
    this.take(value)
  }

  /** For what must not stay in sight before it is asked again. */
  forget() {
    this.turn++
    this.pending = undefined
    Object.assign(this, { value: undefined, isKnown: false, isStale: false, progress: 'loading' })
    for (const next of this.followers) next.forget()
  }

  /** Drops the answer that is still on its way. */
  end() {
    this.turn++
  }

  private take(value: Value) {
    Object.assign(this, { value, isKnown: true, isStale: false, progress: 'list' })
  }

  private fail() {
    this.isStale = this.isKnown
    this.progress = this.isKnown ? 'list' : 'catch'
  }
}

const rowsIn = ({ data = [] }: Response) => data

/** For `as`: the first row, undefined when there is none. */
export const firstRow = <Kept>({ data }: { data?: Kept[] }): Kept | undefined => data?.[0]

/** For `as`: the whole answer, where it has no rows. */
export const itself = <Answer>(answer: Answer): Answer => answer

/** What a toast says of a read without rows. */
export interface Telling {
  /** Without an answer. */
  silence?: string
  /** When nothing was found; by default the server's own message. */
  empty?: string
}

/** Only a refusal is worth a toast: the panel says the rest. */
export const untold: Telling = { silence: '', empty: '' }

export function complaintAbout(
  answer: Response | undefined,
  { silence = noAnswerToRead, empty = answer?.resultMessage }: Telling = {},
): string | undefined {
  if (!answer) return silence
  if (!answer.data || answer.state === 'FAILURE') return answer.resultMessage
  return answer.data.length ? undefined : empty
}
