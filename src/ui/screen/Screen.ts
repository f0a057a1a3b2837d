import { reactive } from 'vue'
import type { Events, React } from '../../backend/events'
import { complaintAbout, Fact, type Ask, type Manner, type RowsOf, type Telling } from '../../backend/Fact'
import type { Query, Response } from '../../backend/records'
import type { Services } from '../../backend/services'
import { unlessGivenUp, type Params, type ParamsOf } from '../../backend/stage'
import { NewDate } from '../../backend/times'
import { write, type Outcome, type WriteOptions, type Send } from '../../backend/writes'

/**
 * The opener's parameters. They are not copied: some screens write into them. Any of them can be missing, because the
 * menu opens screens without them.
 */
export class NavParams<Name extends keyof Params = 'any screen'> {
  constructor(readonly data: Partial<Params[Name]> = {}) {}

  get<Key extends keyof Params[Name]>(name: Key): Params[Name][Key] | undefined {
    return this.data[name]
  }
}

/**
 * The state and behaviour of a screen, which its view only draws. The constructor returns a reactive proxy, so
 * assigning to a member redraws the view, in callbacks and timers too.
 */
export class Screen<Name extends keyof Params = 'any screen'> {
  /** Closes the screen. If it was opened as a modal, its opener gets `result`. Set when the screen is opened. */
  close: (result?: unknown) => Promise<void> = async () => {}

  /** True for the root screen of one of the app's own tabs, from which there is no way back. */
  isRootTab = false

  /** True once the screen is closed for good. The next steps after a write, such as a reload, are then skipped. */
  isOver = false
  /** The number of writes that are being sent. */
  private underWay = 0
  /** The number of these writes that lock the screen until their response. */
  private locks = 0
  private facts: Fact<unknown>[] = []
  private endings: (() => void)[] = []
  private questions: Record<string, number> = {}

  constructor(
    readonly app: Services,
    readonly navParams = new NavParams<Name>(),
  ) {
    return reactive(this) as this
  }

  get api() {
    return this.app.api
  }

  /** Called by the code that opens the screen. */
  begin() {
    this.ionViewDidLoad()
    for (const fact of this.facts) fact.begin()
  }

  /** Called once, before the screen is first shown. */
  ionViewDidLoad(): void {}
  /** Called each time before the screen is shown, also when the screen above it closes or is swiped back halfway. */
  ionViewWillEnter(): void {}
  /** Called each time the screen has been closed or covered. */
  ionViewDidLeave(): void {}

  /** Returns true when the screen handled the back button itself, for instance inside its own tabs. */
  goBack(): boolean {
    return false
  }

  /**
   * Declares a fact: a value that the screen reads from a server as soon as it opens. A `FactPanel` draws it, or
   * `ScreenFrame` if the whole screen needs it. With `tells`, a toast says why there are no rows.
   */
  protected shows<Answer, Before = void, Value = RowsOf<Answer>>(
    ask: Ask<Answer, Before>,
    { tells, ...manner }: Manner<Answer, Value, Before> & { tells?: Telling } = {},
  ): Fact<Value> {
    const onAnswer = (answer?: Answer) => {
      if (tells) this.api.mention(complaintAbout(answer as Response | undefined, tells))
      manner.onAnswer?.(answer)
    }
    const fact = Fact.of(ask, { ...manner, onAnswer })
    this.facts.push(fact)
    return fact
  }

  /**
   * Waits for a fact that a tap needs, and shows a loading indicator meanwhile. Returns false if the user has gone back
   * instead of waiting, or if the fact can't be read. The fact's option `tells` shows the message about that.
   */
  protected async learn(fact: Fact<unknown>): Promise<boolean> {
    if (!fact.isKnown) await unlessGivenUp(this.app.stage, fact.known())
    return fact.isKnown && !this.isOver
  }

  /**
   * For a choice of what a fact holds: waits for a read under way, even if older options are known. On an open sheet,
   * the new ones would put another option under the finger. Returns false if the user has gone back instead of waiting.
   */
  async isSettled(fact: Fact<unknown>): Promise<boolean> {
    if (fact.status === 'loading') await unlessGivenUp(this.app.stage, fact.settled())
    return fact.status !== 'loading'
  }

  /** While true, `ScreenFrame` shows a progress bar, unless the answer comes at once. */
  get isSending(): boolean {
    return this.underWay > 0
  }

  /** While true, `ScreenFrame` ignores taps on the content, the footer and the buttons at the right of the title. */
  get isLocked(): boolean {
    return this.locks > 0
  }

  /** Sends a change, and tells the user of a refusal or a missing answer. */
  protected write(
    change: Query | Send,
    { locks, ...options }: WriteOptions & Locking = {},
  ): Promise<Outcome> {
    const sending = write(this.app, change, { keepsAnswer: () => this.isOver, ...options })
    return this.whileSending(sending, { locks })
  }

  /**
   * Shows that the screen is sending, and locks it unless `locks` is false, until `work` has settled. If the user has
   * left the screen by then, the visible one is reloaded.
   */
  async whileSending<Result>(work: Promise<Result>, { locks = true }: Locking = {}): Promise<Result> {
    this.underWay++
    this.locks += +locks
    try {
      return await work
    } finally {
      this.underWay--
      this.locks -= +locks
      if (this.isOver) void this.app.stage.reread()
    }
  }

  /** Shows the reason as a toast and closes the screen. */
  protected leave(reason: string | undefined): Promise<void> {
    this.api.presentToast(reason)
    return this.close()
  }

  /** Replaces this screen with another one, unless the user has left it. */
  protected async giveWayTo<Next extends string>(screen: Next, params?: ParamsOf<Next>): Promise<void> {
    if (this.isOver) return
    await this.api.nativeOpenPage(screen, params, this)
    await this.close() // also when no screen has opened
  }

  /** Listens until the screen is closed. */
  protected subscribe<Name extends keyof Events>(name: Name, react: React<Name>) {
    this.atEnd(this.app.events.subscribe(name, react))
  }

  protected after(milliseconds: number, act: () => void) {
    const timer = setTimeout(act, milliseconds)
    this.atEnd(() => clearTimeout(timer))
  }

  /** Never resolves if the screen is closed meanwhile. */
  protected pause(milliseconds: number): Promise<void> {
    return new Promise((goOn) => this.after(milliseconds, goOn))
  }

  /** Calls `act` at this interval while the app is in the foreground: in the background it may have no network. */
  protected every(milliseconds: number, act: () => void) {
    const timer = setInterval(() => globalThis.document?.hidden || act(), milliseconds)
    this.atEnd(() => clearInterval(timer))
  }

  /**
   * Calls `act` when the value of `read`, which depends on the time, has changed. After a time in the background, it
   * does so once the app is visible again.
   */
  protected watchClock<Value>(read: () => Value, act: (before: Value) => void) {
    let known = read()
    this.every(2000, () => {
      const before = known
      known = read()
      if (known !== before) act(before)
    })
  }

  protected onNewDay(act: (yesterday: string) => void) {
    this.watchClock(() => NewDate(4), act)
  }

  protected atEnd(act: () => void) {
    this.endings.push(act)
  }

  /**
   * Guards against late answers. Call it before a read; the returned function is true only while no newer read
   * of the same name has started and the screen is still open.
   */
  asking(question: string): () => boolean {
    const turn = (this.questions[question] = (this.questions[question] ?? 0) + 1)
    return () => turn === this.questions[question]
  }

  end() {
    this.isOver = true
    for (const fact of this.facts.splice(0)) fact.end()
    for (const act of this.endings.splice(0)) act()
    this.questions = {}
  }
}

interface Locking {
  /** False if the user can go on using the screen while the write is being sent. */
  locks?: boolean
}

export interface ScreenClass {
  new (app: Services, navParams?: NavParams): Screen
}
