// Some texts hold HTML from an editor on the web, but most are plain text that a user typed on a phone. This file tells
// them apart, and sanitises the HTML.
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

/** None of these styles can position an element or load a URL. */
const styles =
  /^(color|background-color|font-.*|text-(align|indent|decoration.*)|line-height|letter-spacing|vertical-align|list-style-type|width|(margin|padding)-.*|border-(.*-(width|style|color)|collapse))$/

const addresses = { href: /^(https?:\/\/|mailto:|tel:)/i, src: /^(https?:\/\/|data:image\/)/i }

// "a<b and c>d" is plain text. HTML is recognised by an end tag, or by an element that needs none, such as <br>; its
// attributes must have values.
const attributed = String.raw`(\s+[\w-]+\s*=\s*("[^"]*"|'[^']*'|[^\s"'=<>]+))*\s*/?>`
const aTag = new RegExp(`</(${tags.join('|')})\\s*>|<(br|hr|img|p|li|col)${attributed}`, 'i')

/** Returns whether a text is HTML. Any other text is shown as it was typed. */
export const isMarkup = (text: string) => aTag.test(text)

/**
 * Returns whether a text has tables, pictures or links. An edited text would lose them. An `<a>` without `href`, as Word
 * leaves it, is no link.
 */
export const isMoreThanText = (text: string) => isMarkup(text) && /<(table|img|a\s[^>]*href)\b/i.test(text)

/** Returns a text without tags and line breaks, for a card that has no room for paragraphs. */
export function inOneRun(text: string): string {
  return (isMarkup(text) ? wordsOf(text) : text).replace(/\s+/g, ' ').trim()
}

/** Returns a text without tags, but with its line breaks, for a text box. */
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

/** Called only on first use: it needs a DOM, and unit tests import screens without one. */
function createPurifier() {
  const purifier = DOMPurify()
  purifier.setConfig({
    ALLOWED_TAGS: tags,
    ALLOWED_ATTR: attributes,
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    // Removed with the text inside them. By default, DOMPurify keeps the text of such elements.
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
 * Returns whether Capacitor, the app's native shell, would answer a URL itself. On a phone, it answers paths like
 * "/_capacitor_http_interceptor_" on any host, and requests the URL in them with the user's cookies.
 */
function isShells(src: string | null): boolean {
  if (!src || /^data:/i.test(src)) return false
  try {
    return decodeURIComponent(new URL(src).pathname).startsWith('/_capacitor_')
  } catch {
    return true // an invalid URL, which the shell may still accept
  }
}
