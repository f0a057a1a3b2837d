// Journeys are end-to-end tests in a browser (Playwright). Each one uses the built app as a user does, against the demo
// school. This file has what they share: the fixture `app` operates the app, and `school` the demo school.
import { test as base, expect, type Locator, type Page, type Route } from '@playwright/test'
import { schools, type SchoolInfo } from '../school/schools'

export { expect }

declare global {
  interface Window {
    /** Opens and closes screens for tests. The app offers this only in a browser. */
    steering: { open(screen: string, params?: Row): Promise<void>; closeAll(): Promise<unknown> }
  }
}

export type Row = Record<string, unknown>

/** Controls the demo school behind the app. Each Playwright worker has its own copy of the three schools. */
export class School {
  constructor(
    readonly info: SchoolInfo,
    private userAgent: string,
    private host: string,
  ) {}

  /** Returns the address of the sign-on server, or with an offset of 1 or 2 that of the business or payment server. */
  address(offset = 0): string {
    return `http://${this.host}:${this.info.port + offset}`
  }

  /** Returns the bodies of the requests to an address or service since the test began, the oldest first. */
  async requests(path: string): Promise<Row[]> {
    const requests = (await this.control('GET', 'requests')) as { path: string; body: Row }[]
    return requests.filter((request) => request.path.endsWith(path)).map(({ body }) => body)
  }

  /** Waits for a request to an address or service, and returns the body of the latest one. */
  async hears(path: string): Promise<Row> {
    let latest: Row | undefined
    await expect
      .poll(async () => (latest = (await this.requests(path)).at(-1)), `a request to ${path}`)
      .toBeTruthy()
    return latest!
  }

  /** Refuses the next request to a service. */
  refuse(service: string, message: string) {
    return this.control('POST', 'next', { service, refusal: { state: 'FAILURE', resultMessage: message } })
  }

  /**
   * Loses the next request to a service: it fails at once. The names of reads end in "_select". With `isServed` the
   * school carries the request out, and only the response is lost.
   */
  silence(service: string, { isServed = false } = {}) {
    return this.control('POST', 'next', { service, lost: isServed ? 'answer' : 'request' })
  }

  /** Ends all sessions at the school without telling the app, as happens overnight. */
  endSessions() {
    return this.control('POST', 'endSessions')
  }

  /** Returns the rows of a table, such as "srv_oa_repair_srv_repair_apply", "instances" or "bank_trades". */
  stored(table: string) {
    return this.control('GET', `stored?table=${table}`) as Promise<Row[]>
  }

  /** Returns one row that has every column of every table. */
  columns() {
    return this.control('GET', 'columns') as Promise<Row>
  }

  behave(manner: { delay?: number; closed?: boolean; garbled?: boolean }) {
    return this.control('POST', 'manner', manner)
  }

  async lastSms(): Promise<string> {
    const { code } = (await this.control('GET', 'sms')) as { code: string }
    return code
  }

  reset() {
    return this.control('POST', 'reset')
  }

  private async control(method: string, path: string, body?: object): Promise<unknown> {
    const url = `${this.address(1)}/school/${path}`
    const headers = { 'User-Agent': this.userAgent }
    const answer = await fetch(url, { method, headers, body: body && JSON.stringify(body) })
    if (!answer.ok) throw new Error(`${answer.status} from ${url}; the lines marked [WebServer] say why`)
    return answer.json()
  }
}

/** The page object of the app: taps, fills in and reads as a user does. */
export class App {
  constructor(
    readonly page: Page,
    private school: School,
  ) {}

  async start() {
    await this.page.goto('/')
  }

  /** Opens the app in another tab of the same browser. All its tabs share one login. */
  async openTab(): Promise<App> {
    const tab = new App(await this.page.context().newPage(), this.school)
    await tab.start()
    await tab.isOn('TabsPage')
    return tab
  }

  /** Signs in on the login screen, which also asks for the school. */
  async signIn(user = 'T1001', pwd = '123456') {
    await this.start()
    await this.fill({ sname: this.school.info.name.slice(0, 2), name: user, pwd })
    await this.tap('login')
    await expect(this.control('IndexPage')).toBeVisible()
  }

  /** Opens a screen from the home menu, or from the full menu behind "更多". */
  async open(entry: string) {
    await this.tap('IndexPage')
    const cells = this.page.locator('[data-action=menuAllPush]')
    await cells.first().waitFor()
    const cell = cells.filter({ hasText: new RegExp(`^\\s*${entry}\\s*\\d*\\s*$`), visible: true })
    if (!(await cell.count())) await cells.filter({ hasText: '更多' }).click()
    await cell.last().click()
  }

  /** Opens a screen by its name, as another screen would. The user must be signed in. */
  async openScreen(name: string, params: Row = {}) {
    await this.page.waitForFunction(() => 'steering' in window)
    await this.page.evaluate(([name, params]) => window.steering.open(name, params), [name, params] as const)
  }

  /** Binds the phone to the user's wallet with an SMS code. The first payment on a phone requires this. */
  async bindPhone() {
    await this.openScreen('BindSignkeyPage')
    await this.tap('sendCode')
    await this.sees('(5分钟内有效)')
    await this.fill({ vercode: await this.school.lastSms() })
    await this.tap('subind')
    await this.answer('确认')
    await this.hasLeft('BindSignkeyPage')
  }

  /** Puts goods into the shop's cart. */
  async addToCart(...goods: string[]) {
    for (const goods_code of goods) {
      await this.openScreen('GoodsDetail', { goods_code })
      await this.tap('addcart')
      await this.sees('宝贝在购物车等你哦！')
      await this.leave('GoodsDetail')
    }
  }

  /** Scans a code with the scanner of the home tab. */
  async scan(text: string) {
    await this.tap('scanCode')
    await this.showCode(text)
  }

  async showCode(text: string) {
    await this.page.getByLabel('二维码内容').fill(text)
    await this.page.getByRole('button', { name: '确定' }).click()
  }

  async signOut() {
    while (!(await this.control('PersonPage').isVisible())) {
      const top = this.page.locator('[data-screen]').filter({ visible: true }).last()
      const screen = await top.getAttribute('data-screen')
      await this.leave(screen!)
    }
    await this.tap('PersonPage')
    await this.tap('clearStorage')
    await this.answer('确认')
    await this.isOn('LoginPage')
  }

  /** Taps the control with this `data-action` on the top screen. */
  async tap(action: string) {
    await this.control(action).click()
  }

  /** Taps a control that closes or moves, and taps the same place again as soon as something else is there. */
  async doubleTap(control: Locator) {
    await control.click({ trial: true })
    // Runs in the page, because on a busy machine Playwright is too slow for a double tap.
    await control.evaluate(async (control) => {
      const { x, y } = control.getBoundingClientRect()
      const place = { clientX: x + 9, clientY: y + 3 }
      const below = () => document.elementFromPoint(place.clientX, place.clientY)!
      const tap = () => below().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, ...place }))
      tap()
      while (control.contains(below())) await new Promise(requestAnimationFrame)
      tap()
    })
  }

  /** Taps an option of a choice twice. The sheet slides down meanwhile, with another option under the finger. */
  async chooseByDoubleTap(field: string, option: string) {
    const choice = this.page.locator(`[data-field$=${field}] [data-action=pickChoice]`)
    await choice.click()
    await this.doubleTap(this.page.getByRole('radio', { name: option }))
    await expect(this.control('cancelChoice')).toHaveCount(0)
    await expect(choice).toHaveText(option)
  }

  /** Taps a button of the open alert. */
  async answer(button: string) {
    await this.page.locator('ion-alert').getByRole('button', { name: button }).click()
  }

  async fill(values: Record<string, string>) {
    for (const [field, value] of Object.entries(values)) {
      const row = this.page
        .locator(`[data-field="${field}"], [data-field$=".${field}"]`)
        .filter({ visible: true })
        .last()
      await row.locator('input, textarea, [data-action=pick], [data-action=pickChoice]').first().waitFor()
      if (await row.locator('[data-action=pickChoice]').count()) {
        await row.locator('[data-action=pickChoice]').click()
        await this.page.getByRole('radio', { name: value, exact: true }).click()
        await expect(this.control('cancelChoice')).toHaveCount(0)
      } else if (await row.locator('[data-action=pick]').count()) {
        await row.locator('[data-action=pick]').click()
        await this.page.locator('[data-action=onItemSelect]', { hasText: value }).click()
        await this.hasLeft('AutodlgPage')
      } else await row.locator('input, textarea').fill(value)
    }
  }

  /** Opens the date picker of each field and accepts the time that it shows. */
  async pickTime(...fields: string[]) {
    for (const field of fields) {
      await this.page.locator(`[data-field$=".${field}"] [data-action=pickDate]`).click()
      await this.tap('confirmDate')
      await expect(this.control('confirmDate')).toHaveCount(0)
    }
  }

  /** Adds pictures from the album. */
  async addPictures(...files: string[]) {
    const chooser = this.page.waitForEvent('filechooser')
    await this.tap('addImage')
    await this.page.getByRole('button', { name: '相册' }).click()
    await (await chooser).setFiles(files)
  }

  async sees(...texts: (string | RegExp)[]) {
    for (const text of texts)
      await expect(this.page.getByText(text).filter({ visible: true }).last()).toBeVisible()
  }

  async isOn(screen: string) {
    await expect(this.page.locator(`[data-screen="${screen}"]`).filter({ visible: true })).toBeVisible()
  }

  /** Goes back from a screen, and waits until it is gone. */
  async leave(screen: string) {
    await this.tap('back')
    await this.hasLeft(screen)
  }

  async hasLeft(screen: string) {
    await expect(this.page.locator(`[data-screen="${screen}"]`)).toHaveCount(0)
  }

  /** Pulls to refresh. */
  async pull(from = 200) {
    await this.drag(Array.from({ length: 13 }, (_, step) => ({ x: 200, y: from + 20 * step })))
  }

  /** Swipes back from the left edge. To cancel the gesture, the finger returns there. */
  async swipeBack({ isCancelled = false } = {}) {
    const way = [...Array(16).keys()].map((step) => ({ x: 5 + 20 * step, y: 300 }))
    await this.drag(isCancelled ? [...way, ...way.reverse()] : way)
  }

  /** Moves a finger at a steady speed. Without the timestamps, a busy machine could turn a drag into a fling. */
  private async drag(way: { x: number; y: number }[]) {
    const finger = await this.page.context().newCDPSession(this.page)
    const begin = Date.now() / 1000
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', step: number) =>
      finger.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: way.slice(step, step + 1),
        timestamp: begin + step / 60,
      })
    for (const step of way.keys()) await touch(step ? 'touchMove' : 'touchStart', step)
    await touch('touchEnd', way.length)
  }

  /** Holds the next request to an address until the test continues it: a fixed delay could end too early. */
  hold(address: RegExp): Promise<Route> {
    return new Promise((held) => void this.page.route(address, held, { times: 1 }))
  }

  /** Presses the hardware back button. */
  async goBack() {
    await this.page.evaluate(() => document.dispatchEvent(new Event('backbutton')))
  }

  async push(kind: 'tapped' | 'received', extras: Record<string, string>) {
    await this.page.evaluate((detail) => window.dispatchEvent(new CustomEvent('push', { detail })), {
      kind,
      extras,
    })
  }

  /** Returns the cards on the screen, or those with this text. */
  cards(text = ''): Locator {
    return this.page.locator('article', { hasText: text }).filter({ visible: true })
  }

  control(action: string): Locator {
    return this.page.locator(`[data-action="${action}"]`).filter({ visible: true }).last()
  }
}

export const test = base.extend<{ schoolNumber: 'KESTU' | 'TAVRO' | 'DRESK'; school: School; app: App }>({
  /** To test another school's edition, call `test.use({ schoolNumber: 'TAVRO' })`. */
  schoolNumber: ['KESTU', { option: true }],
  // The demo school tells the Playwright workers apart by their user agent.
  userAgent: async ({ browser }, use, { parallelIndex }) =>
    use(`Mozilla/5.0 (X11; Linux x86_64) Chrome/${browser.version()} Journeys/${parallelIndex}`),
  school: async ({ schoolNumber, userAgent, baseURL }, use) => {
    const school = new School(
      schools.find(({ number }) => number === schoolNumber)!,
      userAgent!,
      new URL(baseURL!).hostname,
    )
    await school.reset()
    await use(school)
  },
  app: async ({ page, school }, use) => {
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(error.message))
    await use(new App(page, school))
    expect(errors, 'errors that nobody caught').toEqual([])
  },
})
