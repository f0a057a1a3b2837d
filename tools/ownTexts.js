// A page translator, such as that of Chrome, replaces every text on the page by an element with its translation. Vue would
// then change or remove the old text, which is no longer there, and the translation would stand still. So each text that can
// change gets an element of its own: Vue changes the content of that element, translated or not.
const [root, element, comment, text, interpolation, branch, loop] = [0, 1, 3, 2, 5, 10, 11]
const plainTag = 0

/** A transform for the compiler of Vue's templates. */
export function ownTexts(node) {
  if (![root, element, branch, loop].includes(node.type) || node.ns) return
  const isText = ({ type }) => type === text || type === interpolation
  const children = node.children.filter(({ type }) => type !== comment)
  // Vue replaces the whole content of a plain element if that is only text.
  if (node.type === element && node.tagType === plainTag && children.every(isText)) return
  // A text that can disappear must not remain as its translation.
  const canChange = (run) =>
    run.some(({ type, content }) => type === interpolation || (node.type !== element && content.trim()))

  const runs = []
  for (const child of children) {
    if (isText(child) && runs.at(-1)?.every(isText)) runs.at(-1).push(child)
    else runs.push([child])
  }
  const owned = runs.flatMap((run) => (run.every(isText) && canChange(run) ? wrap(run) : run))
  node.children.splice(0, Infinity, ...owned) // the compiler already uses this array
}

const wrap = (children) => ({
  type: element,
  tag: 'own-text', // not a tag that the styles of a view could mean
  ns: 0,
  tagType: plainTag,
  props: [],
  children,
  loc: children[0].loc,
})
