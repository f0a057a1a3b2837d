import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { Kind } from './kinds'
import type { Balance } from './tables'

declare module '../../backend/stage' {
  interface Params {
    MeterPanel: { name: Kind; pagename: Value }
    LifePay: { meterNo: Value; name: Kind; list: Balance }
  }
}

export default {
  ...pages({
    MeterPage: [() => import('./MeterPage'), () => import('./MeterPage.vue')],
    MeterPanel: [() => import('./MeterPanel'), () => import('./MeterPanel.vue')],
    LifePay: [() => import('./LifePay'), () => import('./LifePay.vue')],
    MeterHelpPage: [() => import('./fixed'), () => import('./MeterHelpPage.vue')],
    PurchaseHistory: [() => import('./fixed'), () => import('./RecordSample.vue')],
    PaymentHistory: [() => import('./fixed'), () => import('./RecordSample.vue')],
  }),
  ...generatedPages(
    () => import('./records'),
    [
      'hotwaterMeterManagementList',
      'coldWaterMeterManagementList',
      'electornicMeterManagementList',
      'electornicMeterManagementStaffList',
    ],
  ),
}
