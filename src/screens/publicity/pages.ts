import { generatedPages } from '../../runtime/pages'

const schools = ['Pelmo', 'Tavro', 'Dresk'] as const
const kinds = ['List', 'Add', 'Detail', 'Update'] as const

const namesOf = <Family extends string>(family: Family) =>
  schools.flatMap((school) => kinds.map((kind) => `${family}${kind}${school}` as const))

export default {
  ...generatedPages(() => import('./led'), namesOf('ledApply')),
  ...generatedPages(() => import('./newsGathering'), namesOf('collectingEditingApply')),
}
