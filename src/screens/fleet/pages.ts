import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

const schools = ['Tavro', 'Pelmo', 'Dresk'] as const
const kinds = ['List', 'Add', 'Detail', 'Update'] as const

export default {
  ...generatedPages(() => import('./vehicles'), ['carList', 'carAdd', 'carDetail', 'carUpdate']),
  ...generatedPages(() => import('./drivers'), ['driverList', 'driverAdd', 'driverDetail', 'driverUpdate']),
  ...generatedPages(
    () => import('./dispatches'),
    ['carSendList', 'carSendAdd', 'carSendDetail', 'carSendUpdate'],
  ),
  ...generatedPages(() => import('./trips'), ['carOutList', 'carOutAdd', 'carOutDetail']),
  ...generatedPages(
    () => import('./applications'),
    schools.flatMap((school) => kinds.map((kind) => `carApply${school}${kind}` as const)),
  ),
  ...pages({ CarApprovalPage: [() => import('./CarApprovalPage'), () => import('./CarApprovalPage.vue')] }),
}
