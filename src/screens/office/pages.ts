import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { Category } from './tables'

declare module '../../backend/stage' {
  interface Params {
    AddressDetailPage: { type?: number; uid?: Value }
    officeGuideQueryList: Category
    officeGuideQueryDetail: { id: Value; category: Value }
  }
}

export default {
  ...pages({
    AddressListPage: [
      () => import('./addressBook/AddressListPage'),
      () => import('./addressBook/AddressListPage.vue'),
    ],
    AddressDetailPage: [
      () => import('./addressBook/AddressDetailPage'),
      () => import('./addressBook/AddressDetailPage.vue'),
    ],
    AddressUpdatePage: [
      () => import('./addressBook/AddressUpdatePage'),
      () => import('./addressBook/AddressUpdatePage.vue'),
    ],
    AddressSearchAutodlgPage: [
      () => import('./addressBook/AddressSearchAutodlgPage'),
      () => import('./addressBook/AddressSearchAutodlgPage.vue'),
    ],
    AddressdListPage: [
      () => import('./departments/AddressdListPage'),
      () => import('./departments/AddressdListPage.vue'),
    ],
    officeGuideType: [() => import('./guides/guides'), () => import('./guides/GuideCategories.vue')],
    officeGuideQueryList: [() => import('./guides/guides'), () => import('./guides/GuideList.vue')],
    officeGuideQueryDetail: [() => import('./guides/guides'), () => import('./guides/GuideDetail.vue')],
    HelpPage: [() => import('./help/HelpPage'), () => import('./help/HelpPage.vue')],
  }),
  ...generatedPages(() => import('./departments/departments'), ['deptList', 'deptDetail']),
  ...generatedPages(() => import('./guides/officeGuideBoxList'), ['officeGuideBoxList']),
  ...generatedPages(() => import('./tasks'), ['taskMgmtList', 'taskMgmtDetail']),
  ...generatedPages(() => import('./noticeSending'), ['noticeSendList', 'noticeSendAdd', 'noticeSendDetail']),
}
