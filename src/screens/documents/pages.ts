import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

const schools = ['dresk', 'tavro', 'pelmo'] as const
const kinds = ['List', 'Add', 'Detail', 'Update'] as const

export default {
  ...generatedPages(
    () => import('./documents'),
    schools.flatMap((school) => kinds.map((kind) => `${school}ElecDocInfo${kind}` as const)),
  ),
  ...pages({ OfficialDetail: [() => import('./OfficialDetail'), () => import('./OfficialDetail.vue')] }),
}
