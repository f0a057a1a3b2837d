import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

const schools = ['Dresk', 'Pelmo', 'Tavro'] as const
const kinds = ['List', 'Add', 'Update', 'Detail'] as const

export default {
  ...pages({
    PayCostList: [() => import('./PayCostList'), () => import('./PayCostList.vue')],
    PayCostPage: [() => import('./PayCostPage'), () => import('./PayCostPage.vue')],
    WxDetail: [() => import('./WxDetail'), () => import('./WxDetail.vue')],
    WxXianEPage: [() => import('./help'), () => import('./WxXianEPage.vue')],
    WxIntroduction: [() => import('./help'), () => import('./WxIntroduction.vue')],
    GreenPassPage: [() => import('./GreenPassPage'), () => import('./GreenPassPage.vue')],
  }),
  ...generatedPages(
    () => import('./greenChannel'),
    schools.flatMap((school) => kinds.map((kind) => `greenApply${school}${kind}` as const)),
  ),
}
