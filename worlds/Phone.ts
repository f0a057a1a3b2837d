// A phone that runs the real app without its views: the tests call the methods that the views would call.
import { accountOf, signingKeyOf, type Account } from '../school/bank'
import { registry } from '../src/app/registry'
import type { Row } from '../src/backend/records'
import { createServices, type Services } from '../src/backend/services'
import type { AlertTexts, Stage } from '../src/backend/stage'
import type { WxPayParams } from '../src/device/device'
import type { DeclaredScreen } from '../src/runtime'
import { actionsAt, isDisabled } from '../src/runtime/actions'
import { fakeDevice } from '../src/testing/fakeDevice'
import { fakeStage } from '../src/testing/fakeStage'
import { LoginPage } from '../src/screens/login/LoginPage'
import { PersonPage } from '../src/screens/mine/PersonPage'
import { NavParams, type Screen } from '../src/ui/screen/Screen'
import { after } from './Network'
import type { World } from './World'

// Loaded before any simulation begins, because loading takes real time, and a simulation runs in fake time.
export const screens = new Map(
  await Promise.all([...registry].map(async ([name, page]) => [name, (await page.load()).screen] as const)),
)

/** A declared screen by its name, any other by its class. */
type Which<Kind> = string | (new (...args: never[]) => Kind)
const nameOf = (which: Which<unknown>) => (typeof which === 'string' ? which : which.name)

export class Phone {
  app!: Services
  /** The texts of all toasts and dialogs so far, the oldest first. */
  readonly told: string[] = []
  /** Returns the index of the button that the user taps in a dialog. */
  answers = ({ buttons }: AlertTexts) => buttons.length - 1
  /** The text that the user types into a dialog. */
  types = '好'
  /** Returns what the user picks on a modal or popover. */
  picks: (screen: Screen) => unknown = () => undefined
  readonly cookies = new Map<string, string>()
  /** The open screens, the root first. */
  private stack: { name: string; screen: Screen }[] = []
  private kept: Record<string, string>
  private school = ''
  private stage = fakeStage().stage
  private life = new AbortController()
  private begun = Promise.resolve()
  /** The number of loading indicators that the user can't dismiss. */
  private locks = 0

  constructor(
    readonly world: World,
    public user: Row,
  ) {
    const { uid: user_id, user_number, user_type, user_disp } = user
    const { password: login_pwd } = world.school.passwordOf(user)
    this.kept = {
      user_id,
      login_name: user_number,
      login_pwd,
      user_number,
      user_type,
      user_disp,
    } as typeof this.kept
    this.start()
  }

  /** Starts or restarts the app with its stored data. */
  start() {
    this.world.note(this, 'starts the app')
    this.kill()
    this.life = new AbortController()
    this.locks = 0
    this.school = this.world.network.connect(this, this.life.signal)
    this.kept = { ...this.kept, login_school: this.school } // a copy: the killed app may still write to the old object
    this.stage = this.newStage()
    const { signal } = this.life
    const forgetCookies = async () => (signal.aborted ? undefined : this.cookies.clear())
    const sendPaymentRequest = ({ prepayid }: WxPayParams) => this.world.network.payByWechat(prepayid)
    const device = fakeDevice(this.kept, { shell: { forgetCookies }, wechat: { sendPaymentRequest } })
    this.app = createServices(device, this.stage)
    this.begun = this.app.login.firstScreen().then((name) => this.stage.setRoot(name))
  }

  /** Signs the current user out and the given one in. */
  async handTo(user_number: string) {
    const page = await this.open(PersonPage)
    await this.does(() => page.clearStorage())
    this.user = this.world.school.account(user_number)!
    await this.does(() => this.signIn(this.on(LoginPage)!))
  }

  /** Kills the app. Its pending code still runs in this process, but it can send no request and show nothing. */
  kill() {
    for (const { screen } of this.stack.splice(0)) screen.end()
    Object.assign(this.stage, fakeStage({ alert: () => undefined }).stage)
    this.life.abort()
  }

  /** Does something, and waits until no request is pending any more. */
  async does(work: () => unknown) {
    await this.world.until(work())
    await this.world.calm()
  }

  async open<Kind extends Screen = DeclaredScreen>(which: Which<Kind>, params?: Row): Promise<NoInfer<Kind>> {
    await this.begun
    await this.does(() => void this.show(nameOf(which), params))
    return this.on(which)!
  }

  /** Returns the topmost open screen of this kind. */
  on<Kind extends Screen = DeclaredScreen>(which: Which<Kind>): NoInfer<Kind> | undefined {
    return this.stack.findLast(({ name }) => name === nameOf(which))?.screen as Kind | undefined
  }

  /** Returns what a tap on this button does, or undefined if the button is hidden or disabled. */
  button(screen: DeclaredScreen | undefined, name: string, row?: Row): (() => Promise<void>) | undefined {
    const place = screen?.actionInfos[name]?.place
    if (!screen || screen.isLocked || isDisabled(screen, name, row)) return undefined
    if (place && !actionsAt(screen, place, row).includes(name)) return undefined
    return () => screen.onActionClick(name, row)
  }

  /** Goes back to the first screen. Restarts the app if an indicator that can't be dismissed is in the way. */
  async leave() {
    if (this.locks) this.start()
    for (const { screen } of this.stack.slice(1).reverse()) await screen.close()
  }

  /** Binds the phone to the user's wallet and puts money into it, so that the user can pay. */
  canPay() {
    const { school } = this.world
    const ask = { school, user: this.user, query: {}, data: {}, url: new URL('http://pay') }
    this.kept.pay_signkey = signingKeyOf(ask, '0123456789abcdef')
    this.account.balance = 5000
  }

  get account(): Account {
    return accountOf(this.world.school, 'user_number', this.user.user_number)!
  }

  private show(name: string, params?: Row, floats = false) {
    const Class = screens.get(name)
    if (!Class) return undefined
    const screen = new Class(this.app, new NavParams(params))
    const opened = { name, screen }
    const closed = new Promise<unknown>((resolve) => {
      screen.close = async (result) => {
        const index = this.stack.indexOf(opened)
        if (index < 0) return
        this.stack.splice(index, 1)
        screen.ionViewDidLeave()
        screen.end()
        resolve(result)
        if (!floats && index === this.stack.length) this.top?.ionViewWillEnter()
      }
    })
    if (!floats) this.top?.ionViewDidLeave()
    this.stack.push(opened)
    screen.begin()
    screen.ionViewWillEnter()
    return { screen, closed }
  }

  private async signIn(login: LoginPage) {
    const { user_number: name, password: pwd } = this.world.school.passwordOf(this.user)
    while (!login.isOver) {
      await Object.assign(login, { name, pwd, short: this.school }).login()
      await after(5000)
    }
  }

  /** The screen that the user sees. */
  get top(): Screen | undefined {
    return this.stack.at(-1)?.screen
  }

  private tell(text: string) {
    this.told.push(text)
    this.world.note(this, `reads: ${text}`)
  }

  private newStage(): Stage {
    const float = async (name: string, params?: Row) => {
      const opened = this.show(name, params, true)
      if (opened?.screen instanceof LoginPage) await this.signIn(opened.screen)
      else await opened?.screen.close(await this.picks(opened.screen))
      return opened?.closed
    }
    const { stage } = fakeStage({
      modal: float,
      popover: float,
      alert: (alert) => {
        this.tell(alert.message || alert.title)
        const answer = this.answers(alert)
        if (alert.buttons.length > 1) this.world.note(this, `answers: ${alert.buttons[answer]}`)
        return answer
      },
      askText: () => this.types,
      askSecret: () => '123456',
    })
    return Object.assign(stage, {
      setRoot: async (name) => {
        for (const { screen } of this.stack.splice(0)) screen.end()
        this.show(name === 'TabsPage' ? 'IndexPage' : name) // no simulation needs the tabs
      },
      push: async (name, params, inPlaceOf) => {
        this.show(name, params)
        await inPlaceOf?.close()
      },
      popTo: async (name) => {
        const index = this.stack.findLastIndex((opened) => opened.name === name)
        if (index >= 0) for (const { screen } of this.stack.slice(index + 1).reverse()) await screen.close()
      },
      reread: async () => {
        this.top?.ionViewDidLeave()
        this.top?.ionViewWillEnter()
      },
      toast: (text) => this.tell(text),
      whileLoading: (work, _text, { isDismissable = true } = {}) => {
        if (isDismissable) return work
        const { life } = this
        this.locks++
        return work.finally(() => life === this.life && this.locks--)
      },
    } satisfies Partial<Stage>)
  }
}
