import { generatedPages } from '../../runtime/pages'

const tags = ['pelmo', 'tavro', 'dersk'] as const
const kinds = ['List', 'Add', 'Detail'] as const

export default generatedPages(
  () => import('./visits'),
  tags.flatMap((tag) => kinds.map((kind) => `${tag}VisitingApply${kind}` as const)),
)
