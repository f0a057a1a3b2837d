import { reactive } from 'vue'
import { noAnswerToRead } from './http'
import { isAnswered, type Response } from './records'

export type ListStatus = 'loading' | 'list' | 'catch'

/** The type of the rows in an answer. */
export type RowsOf<Answer> = Answer extends { data?: (infer Kept)[] } ? Kept[] : never

export interface Manner<Answer, Value, Before> {
  /** Extracts the value from an answer; by default its rows. */
  as?: (answer: Answer) => Value
  /** A `Fact` whose value is needed to read this one. Each successful read of it is followed by a read of this one. */
  after?: Fact<Before>
  /** Called after each read that was not superseded, even if there was no response. For a toast or another read. */
  onAnswer?: (answer: Answer | undefined) => void
  /**
   * Treats a refusal as an answer without rows, not as a failure: a retry would probably be refused too. A value that
   * is already known stays.
   */
  takesRefusal?: boolean
  /** Read only when the code asks for it, for example by `refresh`, and not when the screen opens. */
  isOnDemand?: boolean
  /** What a retry repeats, if the fact's panel also stands for other reads. */
  retry?: () => Promise<void>
}

/** `isWanted` returns false once a newer read has superseded this one, or the screen was closed. */
export type Ask<Answer, Before> = (before: Before, isWanted: () => boolean) => Promise<Answer | undefined>

/**
 * A value that a screen reads from a server, and the state of that read: loading, known or failed. No response
 * (undefined) and a refusal are failures; an empty result is not. The answer to a superseded read is dropped.
 */
export class Fact<Value> {
  /** Undefined until `isKnown`. The old value stays while a new one is being read. */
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

  /** "loading" during each read. Then "list", or "catch" if the read failed and there is no older value. */
  get status(): ListStatus {
    const { after } = this.manner
    return after && !after.isKnown ? after.status : this.progress
  }

  /** Nothing is known yet, but a read is under way or about to begin. */
  get isAwaited(): boolean {
    return !this.isKnown && this.status === 'loading'
  }

  /** The last read failed, whether or not an older value is known. */
  get hasFailed(): boolean {
    return this.isStale || this.status === 'catch'
  }

  /** Starts the first read when the screen opens. */
  begin() {
    const { isOnDemand, after } = this.manner
    if (!isOnDemand && !after && !this.pending) void this.refresh()
  }

  /** Reads again, and then the facts that depend on this one. `isOther` clears the old value at once. */
  refresh({ isOther = false } = {}): Promise<void> {
    return (this.pending = this.read(isOther))
  }

  /** Resolves to the value. If it is not known yet, waits for the read under way, or reads again after a failure. */
  async known(): Promise<Value | undefined> {
    const { after } = this.manner
    if (after && !after.isKnown)
      await after.known() // a successful read of `after` also reads this fact
    else if (!this.isKnown) await (this.status === 'catch' ? this.retry() : (this.pending ?? this.refresh()))
    if (!this.isKnown) await this.settled() // a newer read may have superseded that one
    return this.value
  }

  /** Reads again. Resolves to undefined if that failed, was superseded, or the screen has been closed. */
  async fresh(): Promise<Value | undefined> {
    const reading = this.refresh()
    const { turn } = this
    await reading
    return turn === this.turn && !this.hasFailed ? this.value : undefined
  }

  /** Waits for the newest read under way, even if a value is already known. */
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
      if (isWanted()) this.fail() // otherwise the screen would wait for ever
      throw error
    }
    onAnswer?.(answer)
    if (this.isKnown && !this.isStale)
      await Promise.all(this.followers.map((next) => next.refresh({ isOther })))
  }

  /**
   * Reads again after a tap on a failed panel. If the fact in `after` has failed too, starts with that one. Otherwise,
   * also repeats the other failed reads that depend on it, because not all of them have a panel.
   */
  retry(): Promise<void> {
    const { after, retry } = this.manner
    if (retry) return retry()
    if (after && (!after.isKnown || after.isStale)) return after.retry()
    for (const other of after?.followers ?? [])
      if (other !== this && other.hasFailed && other.status !== 'loading') void other.refresh()
    return this.refresh()
  }

  /** Sets the value without a read: a cached row, or what the user has just chosen or saved. */
  set(value: Value) {
    this.turn++
    this.take(value)
  }

  /** Clears this fact and those that depend on it, so that the screen no longer shows the old value. */
  forget() {
    this.turn++
    this.pending = undefined
    Object.assign(this, { value: undefined, isKnown: false, isStale: false, progress: 'loading' })
    for (const next of this.followers) next.forget()
  }

  /** Drops the answer to a read that is still under way. */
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

/** For `as`: what the read returned, unchanged. */
export const itself = <Answer>(answer: Answer): Answer => answer

/** The toast texts for a read that brought no rows. */
export interface Telling {
  /** If there was no response. */
  silence?: string
  /** If nothing was found; by default the server's own message. */
  empty?: string
}

/** No toast except for a refusal: the panel itself shows that a read failed or found nothing. */
export const untold: Telling = { silence: '', empty: '' }

export function complaintAbout(
  answer: Response | undefined,
  { silence = noAnswerToRead, empty = answer?.resultMessage }: Telling = {},
): string | undefined {
  if (!answer) return silence
  if (!answer.data || answer.state === 'FAILURE') return answer.resultMessage
  return answer.data.length ? undefined : empty
}
