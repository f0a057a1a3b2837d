import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'

declare module '../../backend/stage' {
  interface Params {
    PayCostList: { isOpt: number }
    PayCostPage: { checkAmount: number; bijiao_amount: number; isOpt?: number }
    WxDetail: {
      charge_amount_all?: number | string
      optionids: string
      to_pay_amount: Value
      actual_money: Value
    }
    WxIntroduction: { title: string }
  }
}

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
