// Texts of which some hold markup, from an editor on the web, and most are what somebody typed on a phone.
import DOMPurify from 'dompurify'

const words = (list: string) => list.trim().split(/\s+/)

/** Text, its formatting, headings, lists, tables, pictures and links. */
const tags = words(`
  p div span section article br hr blockquote pre code center h1 h2 h3 h4 h5 h6
  b strong i em u s strike del ins mark small big sub sup font
  ul ol li dl dt dd table caption colgroup col thead tbody tfoot tr th td img figure figcaption a`)

// No class and no id: with them, markup could borrow the app's own styles.
const attributes = words(
  'href src alt title style align valign width height colspan rowspan start color size face',
)

/** Nothing here places an element, or loads an address. */
const styles =
  /^(color|background-color|font-.*|text-(align|indent|decoration.*)|line-height|letter-spacing|vertical-align|list-style-type|width|(margin|padding)-.*|border-(.*-(width|style|color)|collapse))$/

const addresses = { href: /^(https?:\/\/|mailto:|tel:)/i, src: /^(https?:\/\/|data:image\/)/i }

// "a<b and c>d" holds no tag: an attribute has a value, and most elements have an end.
const attributed = String.raw`(\s+[\w-]+\s*=\s*("[^"]*"|'[^']*'|[^\s"'=<>]+))*\s*/?>`
const aTag = new RegExp(`</(${tags.join('|')})\\s*>|<(br|hr|img|p|li|col)${attributed}`, 'i')

/** Whether a text is to be drawn as markup. All else shows as it was typed. */
export const isMarkup = (text: string) => aTag.test(text)

/** What a reader sees of a text, in one run, for a card that has no room for paragraphs. */
export function inOneRun(text: string): string {
  return (isMarkup(text) ? wordsOf(text) : text).replace(/\s+/g, ' ').trim()
}

/** The same with its lines, for a text box. */
export const inLines = (text: string): string => (isMarkup(text) ? wordsOf(text).trim() : text)

function wordsOf(html: string): string {
  const apart = cleanMarkup(html)
    .replace(/\s+/g, ' ')
    .replace(/<(br|\/(p|div|li|h\d|tr|td|th|blockquote|pre))\b/gi, '\n$&')
  return new DOMParser().parseFromString(apart, 'text/html').body.textContent
}

let purifier: ReturnType<typeof DOMPurify> | undefined

export function cleanMarkup(html: string): string {
  return (purifier ??= createPurifier()).sanitize(html)
}

/** Made at its first use, since it needs a DOM, and unit tests import screens without one. */
function createPurifier() {
  const purifier = DOMPurify()
  purifier.setConfig({
    ALLOWED_TAGS: tags,
    ALLOWED_ATTR: attributes,
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    // Of other unknown elements the text stays.
    ADD_FORBID_CONTENTS: ['textarea', 'select', 'button', 'object'],
  })
  purifier.addHook('afterSanitizeAttributes', (element) => {
    for (const [name, allowed] of Object.entries(addresses)) {
      if (!allowed.test(element.getAttribute(name) ?? '')) element.removeAttribute(name)
    }
    if (isShells(element.getAttribute('src'))) element.removeAttribute('src')
    const { style } = element as HTMLElement
    for (const property of [...(style ?? [])]) if (!styles.test(property)) style.removeProperty(property)
  })
  return purifier
}

/**
 * On a phone, the shell around the app answers paths like "/_capacitor_http_interceptor_" on whatever host, and fetches
 * any address there with the user's cookies.
 */
function isShells(src: string | null): boolean {
  if (!src || /^data:/i.test(src)) return false
  try {
    return decodeURIComponent(new URL(src).pathname).startsWith('/_capacitor_')
  } catch {
    return true // the shell may read it differently
  }
}
