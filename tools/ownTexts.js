import { ElementTypes, Namespaces, NodeTypes } from '@vue/compiler-core'

// A page translator, such as that of Chrome, replaces every text on the page by an element with its translation. Vue would
// then change or remove the old text, which is no longer there, and the translation would stand still. So each text that can
// change gets an element of its own: Vue changes the content of that element, translated or not.
const { ROOT, ELEMENT, COMMENT, TEXT, INTERPOLATION, IF_BRANCH, FOR } = NodeTypes

/** A transform for the compiler of Vue's templates. */
export function ownTexts(node) {
  if (![ROOT, ELEMENT, IF_BRANCH, FOR].includes(node.type) || node.ns) return
  const isText = ({ type }) => type === TEXT || type === INTERPOLATION
  const children = node.children.filter(({ type }) => type !== COMMENT)
  // Vue replaces the whole content of a plain element if that is only text.
  if (node.type === ELEMENT && node.tagType === ElementTypes.ELEMENT && children.every(isText)) return
  // A text that can disappear must not remain as its translation.
  const canChange = (run) =>
    run.some(({ type, content }) => type === INTERPOLATION || (node.type !== ELEMENT && content.trim()))

  const runs = []
  for (const child of children) {
    if (isText(child) && runs.at(-1)?.every(isText)) runs.at(-1).push(child)
    else runs.push([child])
  }
  const owned = runs.flatMap((run) => (run.every(isText) && canChange(run) ? wrap(run) : run))
  node.children.splice(0, Infinity, ...owned) // the compiler already uses this array
}

const wrap = (children) => ({
  type: ELEMENT,
  tag: 'own-text', // not a tag that the styles of a view could mean
  ns: Namespaces.HTML,
  tagType: ElementTypes.ELEMENT,
  props: [],
  children,
  loc: children[0].loc,
})
