// Accessibility checks: the contrast of texts, a name on every control, and the purpose of every password.
// Like `inspector`, this function runs in the page and can use nothing from outside itself.

declare global {
  interface Window {
    illegibleIn(part: Element): [element: Element, fault: string][]
  }
}

export function legibility(givenColours: string[]) {
  type Colour = [red: number, green: number, blue: number, alpha: number]

  const controls =
    'button, a[href], input, textarea, ion-button, ion-select, ion-toggle, ion-fab-button, [role=button]'

  window.illegibleIn = (part) =>
    [...part.querySelectorAll('*')]
      .filter((element) => element.checkVisibility({ visibilityProperty: true }))
      .flatMap((element) =>
        [contrastFault(element), nameFault(element)].flatMap((fault) => (fault ? [[element, fault]] : [])),
      ) as [Element, string][]

  function nameFault(element: Element): string | undefined {
    if (element.closest('[aria-hidden=true]')) return
    if (element.matches('ion-icon:not([aria-label]), img:not([alt])'))
      return 'a picture is neither named nor hidden'
    if (element.matches(controls) && !nameOf(element).trim()) return 'a control has no name'
    if (element.matches('[type=password]:not([autocomplete$=password], [autocomplete=one-time-code])'))
      return 'a browser may fill in the wrong password'
  }

  function nameOf(control: Element): string {
    // Ionic moves the label to the native control in its shadow DOM.
    const native = control.shadowRoot?.querySelector('[aria-label]') ?? control
    const label = (control as HTMLInputElement).labels?.[0]
    const labelled = control.querySelector('[aria-label], [alt]:not([alt=""])')
    return (
      native.ariaLabel ||
      label?.textContent ||
      control.textContent?.trim() ||
      (labelled?.ariaLabel ?? labelled?.getAttribute('alt') ?? '')
    )
  }

  function contrastFault(element: Element): string | undefined {
    const hasText = [...element.childNodes].some(
      (node) => node instanceof Text && /[\p{L}\p{N}]/u.test(node.data),
    )
    if (!hasText || element.closest('.rich, :disabled')) return
    const drawn = [...element.childNodes].find((node) => node instanceof Text)!.assignedSlot ?? element
    const ground = groundOf(drawn)
    if (!ground) return
    const ink = over(parse(getComputedStyle(drawn).color), ground)
    if ([ink, ground].some((colour) => givenColours.includes(hexOf(colour)))) return
    const [dark, light] = [luminance(ink), luminance(ground)].sort((one, other) => one - other)
    const ratio = (light! + 0.05) / (dark! + 0.05)
    if (ratio < 4.5) return `${hexOf(ink)} on ${hexOf(ground)} has a contrast of ${ratio.toFixed(2)}`
  }

  /** Returns the background colour of a text, or undefined if the background is a picture or a gradient. */
  function groundOf(element: Element | undefined): Colour | undefined {
    if (!element) return [255, 255, 255, 1]
    const painted = element.shadowRoot?.querySelector('.toolbar-background, #background-content') ?? element
    const { backgroundColor, backgroundImage } = getComputedStyle(painted)
    if (backgroundImage !== 'none') return
    const own = parse(backgroundColor)
    if (own[3] === 1) return own
    const beneath = groundOf(
      element.assignedSlot ?? element.parentElement ?? (element.parentNode as ShadowRoot).host,
    )
    return beneath && over(own, beneath)
  }

  function parse(css: string): Colour {
    const [red, green, blue, alpha = 1] = css.match(/[\d.]+/g)!.map(Number) as Colour
    const scale = css.startsWith('color(') ? 255 : 1
    return [red * scale, green * scale, blue * scale, alpha]
  }

  function over(top: Colour, ground: Colour): Colour {
    const mix = (channel: 0 | 1 | 2) => top[channel] * top[3] + ground[channel] * (1 - top[3])
    return [mix(0), mix(1), mix(2), 1]
  }

  function luminance([red, green, blue]: Colour): number {
    const linear = (value: number) =>
      value < 10.32 ? value / 3294.6 : ((value / 255 + 0.055) / 1.055) ** 2.4
    return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue)
  }

  function hexOf(colour: Colour): string {
    return `#${colour
      .slice(0, 3)
      .map((value) => Math.round(value).toString(16).padStart(2, '0'))
      .join('')}`
  }
}
