import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'

declare module '../../backend/stage' {
  interface Params {
    OfficialDetail: { id: Value }
  }
}

const schools = ['dresk', 'tavro', 'pelmo'] as const
const kinds = ['List', 'Add', 'Detail', 'Update'] as const

export default {
  ...generatedPages(
    () => import('./documents'),
    schools.flatMap((school) => kinds.map((kind) => `${school}ElecDocInfo${kind}` as const)),
  ),
  ...pages({ OfficialDetail: [() => import('./OfficialDetail'), () => import('./OfficialDetail.vue')] }),
}
