// The part of `everyScreen.spec.ts` that runs in the page: it changes the servers' responses and checks the screens.
// Playwright sends `inspector` there as text, so the function can use nothing from outside itself. It runs in the page
// because there are thousands of visits, and a round trip to the test for each request and check would be too slow.
import type { Row } from '../fixtures'
import type { covered } from '../turned'

export type Manner =
  'sound' | 'dead' | 'refusing' | 'garbled' | 'nulls' | 'rowless' | 'markup' | 'long' | 'late'

interface Plan {
  manner: Manner
  /** How many pixels of each side the phone's bars and its camera cover; none by default. */
  covered?: typeof covered
  /** The parameters of every screen. All but the keys are distorted like the servers' rows. */
  row: Row
  keylessReads: string[]
}

declare global {
  interface Window {
    inspector: { begin(plan: Plan): Promise<void>; visit(screen: string, given?: Row): Promise<string[]> }
  }
}

export function inspector() {
  let manner: Manner = 'sound'
  let params: Row = {}
  const covered = { top: 0, right: 0, bottom: 0, left: 0 }
  let faults = new Set<string>()
  let misplaced: (Element | Text)[] = []
  let mayLackKey: string[] = []
  let unanswered = 0
  let asked = 0
  /** Delivers the responses that are held back, by the number of their request. */
  const late = new Map<number, () => void>()
  let isLate = false
  let isStirring = false

  const oddValues: Partial<Record<Manner, string | null>> = {
    nulls: null,
    markup: '<h6>markup</h6><img src="x" onerror="reportError(`markup ran`)">',
    long: 'W'.repeat(300),
  }
  const overlays = 'ion-alert, ion-modal, ion-popover, ion-action-sheet, ion-loading'
  const indicators = 'ion-loading, ion-spinner, .panel[role=status], .coming, [aria-busy=true]'

  window.inspector = {
    async begin(plan) {
      await settle()
      manner = plan.manner
      mayLackKey = plan.keylessReads
      Object.assign(covered, plan.covered)
      params = distort(plan.row, (column) => /(^|_)(id|no|code|number)$/.test(column))
      // Only the layout is checked, so nothing is painted, and animation frames don't wait for the display.
      document.documentElement.style.opacity = '0'
      document.querySelector<HTMLElement>('[data-screen=TabsPage]')!.style.contentVisibility = 'hidden'
      window.requestAnimationFrame = (draw) => window.setTimeout(() => draw(performance.now()))
      window.cancelAnimationFrame = (timer) => clearTimeout(timer)
      if (manner === 'late') {
        // On a busy machine, the responses that are held back must not run into the app's timeouts.
        const { setTimeout } = window
        window.setTimeout = ((act: () => void, delay = 0) =>
          setTimeout(act, delay < 7000 ? delay : 1e9)) as typeof setTimeout
      }
      addEventListener('error', (event) => uncaught(event, event.error))
      addEventListener('unhandledrejection', (event) => uncaught(event, event.reason))
      new MutationObserver(() => (isStirring = true)).observe(document.body, {
        childList: true,
        subtree: true,
      })
      // The home tab reads the user, the user's rights and the dictionary again, now with responses of this `manner`.
      await this.visit('IndexPage')
    },

    async visit(screen, given = {}) {
      faults = new Set()
      misplaced = []
      isLate = manner === 'late'
      for (const key in given) if (given[key] === 'a function') given[key] = async () => []
      const opening = window.steering.open(screen, { ...params, ...given })
      await opening.catch((error) => faults.add(`doesn't open: ${error}`))
      await settle()
      if (late.size) window.findSwaps()
      while (late.size) {
        const latest = Math.max(...late.keys())
        late.get(latest)!()
        late.delete(latest)
        await settle()
        for (const swap of window.findSwaps()) faults.add(swap)
      }
      isLate = false // on a busy machine, the screen may open another one only now
      if (!(await until(() => !shown(indicators).some(isInReach), 10_000)))
        faults.add('a loading indicator does not disappear')
      for (const part of shown(`ion-nav > [data-screen]:not(:first-child), ${overlays}, .toast`)) look(part)
      // Some parts still move a little after the last response.
      await until(() => !(misplaced = misplaced.filter(placeFault)).length, 1000)
      for (const node of misplaced) faults.add(`${placeFault(node)}: ${pathTo(node)}`)

      await Promise.all(shown(overlays).map((overlay) => (overlay as HTMLIonAlertElement).dismiss()))
      for (const dialog of document.querySelectorAll('dialog')) dialog.remove()
      await window.steering.closeAll()
      if (manner === 'late') await settle() // the home tab reads again
      return [...faults]
    },
  }

  function uncaught(event: Event, error: unknown) {
    event.preventDefault() // reported here, with the screen's name
    faults.add(`uncaught ${error}`)
  }

  // The servers

  const realFetch = window.fetch
  window.fetch = async (address, request) => {
    if (typeof request?.body !== 'string') return realFetch(address, request)
    unanswered++
    const number = ++asked
    try {
      const query = JSON.parse(request.body || '{}')
      checkKeys(String(address), query)
      const text = await answer(String(address), request, query)
      if (isLate) await new Promise<void>((arrive) => late.set(number, arrive))
      // Parsed at once, because the app would look idle while it reads the body.
      return Object.assign(new Response(text), { json: async () => JSON.parse(text) })
    } finally {
      unanswered--
      isStirring = true
    }
  }

  async function answer(address: string, request: RequestInit, query: Row): Promise<string> {
    if (manner === 'dead') throw new TypeError('Failed to fetch')
    if (manner === 'garbled') return '<h1>502 Bad Gateway</h1>'
    // A refused login would lead every screen to the login screen.
    const isLogin = /qvsyslogin|setssldomiancookie/.test(address)
    if (manner === 'refusing' && !isLogin)
      return JSON.stringify({ state: 'FAILURE', resultMessage: '服务器拒绝' })

    const ask = async (body: Row) =>
      (await realFetch(address, { ...request, body: JSON.stringify(body) })).json()
    let real = await ask(query)
    if (manner === 'sound' || !address.includes('/qvsys/')) return JSON.stringify(real)

    // If the made-up keys find no rows, any rows of the table will do.
    const isEmpty = real.data?.length === 0 || !Object.keys(real).length
    if (isEmpty && /select/i.test(address))
      real = await ask({ ...query, condition: [], relation_condition: undefined })
    // The user's number stays as it is: without it, no screen would ask for the user's rows.
    const isKept = (column: string) =>
      query.serviceName === 'userService_select' && /^(id|user_number)$/.test(column)
    if (Array.isArray(real.data)) {
      real.data = real.data.slice(0, 3).map((row: Row) => distort(row, isKept))
      if (manner === 'nulls') real.data.splice(1, 0, null)
      // Without the user, no screen would ask for anything.
      if (manner === 'rowless' && query.serviceName !== 'userService_select') real.data = null
    } else if (address.includes('/selectOne') && real.state !== 'FAILURE') real = distort(real, isKept)
    return JSON.stringify(real)
  }

  function distort(row: Row, isKept: (column: string) => boolean): Row {
    if (!(manner in oddValues)) return row
    const cells = Object.entries(row).map(([column, value]) => [
      column,
      isKept(column) ? value : oddValues[manner],
    ])
    return Object.fromEntries(cells)
  }

  function checkKeys(address: string, query: Row) {
    const service = String(query.serviceName ?? new URL(address).pathname)
    if (/=(null|undefined)(&|$)/.test(address)) faults.add(`sends null or undefined in ${address}`)
    if (mayLackKey.includes(service)) return
    for (const { colName, ruleType, value } of (query.condition ?? []) as Row[]) {
      const isMissing = /^(|null|undefined|NaN)$/.test(String(value ?? ''))
      if (isMissing && ['eq', 'in'].includes(String(ruleType)))
        faults.add(`requests ${service} without a value for ${colName}`)
    }
  }

  // The screen

  function look(part: Element) {
    if (manner === 'sound')
      for (const [element, fault] of window.illegibleIn(part)) faults.add(`${fault}: ${pathTo(element)}`)
    if (part.querySelector('h6:not(.rich *)')) faults.add('shows markup that was not cleaned')
    for (const field of part.querySelectorAll<HTMLInputElement>('input, textarea')) {
      read(field.value)
      if (parseFloat(getComputedStyle(field).fontSize) < 16)
        faults.add(`an iPhone zooms in, because the font is below 16 px: ${pathTo(field)}`)
    }
    for (const picture of part.querySelectorAll('img'))
      read(picture.src.match(/=(null|undefined)$/)?.input ?? '')

    const texts = document.createTreeWalker(part, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      if (!text.data.trim() || !text.parentElement!.checkVisibility({ visibilityProperty: true })) continue
      read(text.data)
      if (placeFault(text)) misplaced.push(text)
    }
    for (const control of part.querySelectorAll('button, ion-button, ion-icon, input, textarea'))
      if (control.checkVisibility({ visibilityProperty: true }) && placeFault(control))
        misplaced.push(control)
  }

  function read(text: string) {
    const slip = text.match(/.{0,12}(null|undefined|NaN|Invalid Date|\[object ).{0,12}/)
    if (slip) faults.add(`shows "${slip[0].trim()}"`)
  }

  /** Tells why the user can't fully see a text or control: the screen's edge, a bar or the camera. */
  function placeFault(node: Element | Text): string | undefined {
    const range = document.createRange()
    range.selectNode(node)
    const place = (node instanceof Text ? range : node).getBoundingClientRect()
    if (!place.width) return // not drawn
    if (sticksOut(node, place)) return 'cut off or covered at a side'
    if (isTooLow(node, place.bottom)) return 'cut off or covered at the bottom'
  }

  /** Tells whether a part remains below the screen or behind the bar at its bottom after the user has scrolled down. */
  function isTooLow(node: Element | Text, bottom: number): boolean {
    const parent = parentOf(node)
    if (!parent) return bottom > innerHeight - covered.bottom + 1
    if (getComputedStyle(parent).overflowY === 'visible') return isTooLow(parent, bottom)
    const rest = parent.scrollHeight - parent.clientHeight - parent.scrollTop
    return isTooLow(parent, Math.min(bottom - rest, parent.getBoundingClientRect().bottom))
  }

  /** Tells whether a part is cut off or covered at a side, with no way to scroll or swipe to it and no ellipsis. */
  function sticksOut(node: Element | Text, { left, right }: DOMRect): boolean {
    const end = document.documentElement.clientWidth - covered.right
    if (left > covered.left - 1 && right < end + 1) return false
    const parent = parentOf(node)
    if (!parent || parent.matches('.inner-scroll, [data-screen]')) return true
    const { overflowX, textOverflow } = getComputedStyle(parent)
    const holdsIt = /auto|scroll/.test(overflowX) || textOverflow === 'ellipsis' || parent.matches('.swiper')
    return sticksOut(parent, holdsIt ? parent.getBoundingClientRect() : ({ left, right } as DOMRect))
  }

  function parentOf(node: Element | Text): Element | undefined {
    return node.assignedSlot ?? node.parentElement ?? (node.parentNode as ShadowRoot | null)?.host
  }

  function pathTo(node: Element | Text): string {
    const element = node instanceof Text ? node.parentElement! : node
    const nameOf = ({ localName, classList }: Element) => [localName, ...classList].slice(0, 2).join('.')
    return [element.parentElement!, element].map(nameOf).join(' > ')
  }

  function shown(selector: string): Element[] {
    return [...document.querySelectorAll(selector)].filter((element) => element.checkVisibility())
  }

  /** Returns false for a hidden picture, which doesn't load until the user scrolls or swipes to it. */
  function isInReach(indicator: Element): boolean {
    const { top, left, right } = indicator.getBoundingClientRect()
    // The buttons at the bottom of a screen may hide a picture too.
    const { bottom } = (indicator.closest('ion-content') ?? document.body).getBoundingClientRect()
    return !indicator.matches('img') || (top < bottom && left < innerWidth && right > 0)
  }

  /** Waits until three checks in a row find no pending request and no new elements. */
  async function settle() {
    let calm = 0
    const isAtRest = () => {
      calm = unanswered > late.size || isStirring ? 0 : calm + 1
      isStirring = false
      return calm > 2
    }
    isStirring = false
    if (!(await until(isAtRest, 10_000))) faults.add('is still loading or changing after 10 s')
  }

  async function until(isSo: () => boolean, limit: number): Promise<boolean> {
    const end = performance.now() + limit
    while (!isSo()) {
      if (performance.now() > end) return false
      await new Promise((goOn) => setTimeout(goOn, 4))
    }
    return true
  }
}
