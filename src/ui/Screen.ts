import { reactive } from 'vue'
import type { Events, React } from '../backend/events'
import type { Row } from '../backend/records'
import type { Services } from '../backend/services'

/** What the opener passed, as live objects: some screens write into them. */
export class NavParams {
  constructor(readonly data: Row = {}) {}

  get(name: string) {
    return this.data[name]
  }
}

/**
 * A screen is an object, and a view only draws it. Every `this` is the one that the view watches, in
 * callbacks and timers too, so changing a member is all it takes to change the picture.
 */
export class Screen {
  /** Leaves the screen, handing `result` to whoever opened it as a modal. Set when the screen is opened. */
  close: (result?: unknown) => Promise<void> = async () => {}

  /** True for the root screen of one of the app's own tabs, from which there is no way back. */
  isRootTab = false

  private endings: (() => void)[] = []
  private questions: Record<string, number> = {}

  constructor(
    readonly app: Services,
    readonly navParams = new NavParams(),
  ) {
    return reactive(this) as this
  }

  get api() {
    return this.app.api
  }

  /** Once, before the screen is first shown. */
  ionViewDidLoad(): void {}
  /** Each time before the screen is shown, also when the one above it was closed. */
  ionViewWillEnter(): void {}
  /** Each time it is closed or covered. */
  ionViewWillLeave(): void {}

  /** True when the phone's back button found something to do inside the screen, as in a tab of its own. */
  goBack(): boolean {
    return false
  }

  /** Tells the user why there is nothing more to do here, and closes. */
  protected leave(reason: string | undefined): Promise<void> {
    this.api.presentToast(reason)
    return this.close()
  }

  /** Puts another screen in the place of this one, which goes below it, where nobody sees it. */
  protected async giveWayTo(screen: string, params?: Row): Promise<void> {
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

  /** Never ends for who has closed the screen meanwhile. */
  protected pause(milliseconds: number): Promise<void> {
    return new Promise((goOn) => this.after(milliseconds, goOn))
  }

  protected every(milliseconds: number, act: () => void) {
    const timer = setInterval(act, milliseconds)
    this.atEnd(() => clearInterval(timer))
  }

  protected atEnd(act: () => void) {
    this.endings.push(act)
  }

  /**
   * Marks the start of a read. The function that it gives tells, once the answer is there, whether the answer
   * is still wanted: the user may have asked something else meanwhile, or left.
   */
  asking(question: string): () => boolean {
    const turn = (this.questions[question] = (this.questions[question] ?? 0) + 1)
    return () => turn === this.questions[question]
  }

  end() {
    for (const act of this.endings.splice(0)) act()
    this.questions = {}
  }
}

export interface ScreenClass {
  new (app: Services, navParams?: NavParams): Screen
}
