import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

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
    [
      'carApplyTavroList',
      'carApplyTavroAdd',
      'carApplyTavroDetail',
      'carApplyTavroUpdate',
      'carApplyPelmoList',
      'carApplyPelmoAdd',
      'carApplyPelmoDetail',
      'carApplyPelmoUpdate',
      'carApplyDreskList',
      'carApplyDreskAdd',
      'carApplyDreskDetail',
      'carApplyDreskUpdate',
    ],
  ),
  ...pages({ CarApprovalPage: [() => import('./CarApprovalPage'), () => import('./CarApprovalPage.vue')] }),
}
