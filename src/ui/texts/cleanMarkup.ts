// The allow-list for markup from a server: text, its formatting, headings, lists, tables, pictures and links.
import DOMPurify from 'dompurify'

const words = (list: string) => list.trim().split(/\s+/)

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
    const { style } = element as HTMLElement
    for (const property of [...(style ?? [])]) if (!styles.test(property)) style.removeProperty(property)
  })
  return purifier
}
