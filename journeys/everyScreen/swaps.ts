// Finds controls that take the place of something else while a screen changes: the user may be about to tap there.
// Like `inspector`, this function runs in the page and can use nothing from outside itself.

declare global {
  interface Window {
    /** Says which controls have taken the place of something else since the last call. */
    findSwaps(): string[]
  }
}

interface Target {
  element: HTMLElement
  /** What a tap does, since Vue can use the same element for another button. */
  deed?: string | null
}

export function swaps() {
  const controls = 'button, a[href], input, textarea, label, ion-button, ion-toggle, [role=button]'
  const unusable = ':disabled, [readonly], .button-disabled'

  let screen: Element | undefined
  let before: (Target | undefined)[] = []

  window.findSwaps = () => {
    const formerScreen = screen
    const formerTargets = before
    screen = [...document.querySelectorAll('ion-nav > [data-screen]')].at(-1)
    before = targets()
    if (screen !== formerScreen) return []
    const swaps = before.map((now, place) => {
      const former = formerTargets[place]
      return now && former && isSwap(now, former) ? `${nameOf(now)} takes the place of ${nameOf(former)}` : ''
    })
    return [...new Set(swaps)].filter(Boolean)
  }

  function isSwap({ element, deed }: Target, former: Target): boolean {
    if (!element.matches(controls)) return false // a card may take another's place: it only opens something
    return element === former.element ? deed !== former.deed : !former.element.contains(element)
  }

  /** Returns what a tap would hit at each point of a grid, which is narrower than any control. */
  function targets(): (Target | undefined)[] {
    const found = []
    for (let y = 8; y < innerHeight; y += 16)
      for (let x = 12; x < innerWidth; x += 24) found.push(targetAt(x, y))
    return found
  }

  function targetAt(x: number, y: number): Target | undefined {
    const tapped = document.elementFromPoint(x, y)?.closest<HTMLElement>(`${controls}, [tabindex="0"]`)
    const element = tapped instanceof HTMLLabelElement ? tapped.control : tapped
    if (!element || element.matches(unusable)) return undefined
    const isChoice = element.matches('[role=radio], [aria-pressed]')
    return { element, deed: isChoice ? element.textContent : element.dataset.action }
  }

  const nameOf = ({ element, deed }: Target) => `${element.localName} "${deed ?? element.className}"`
}
