import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'

declare module '../../backend/stage' {
  interface Params {
    ProcDetailPage: { proc_instance_no?: Value; biz_no?: Value }
  }
}

const decisions = () => import('./approvals')
const form = () => import('../../campus/approval/ApprovalForm.vue')

export default {
  ...generatedPages(() => import('./workManageList'), ['workManageList']),
  ...pages({
    ApprovalPage: [decisions, form],
    GreenApproval: [decisions, form],
    ApprovalRequestInfoPage: [decisions, form],
    ApprovalCollegeRequestInfoPage: [decisions, form],
    ProcUrementApplyApprovalPage: [decisions, form],
    SealApplyApprovalPage: [decisions, form],
    DrawDemoPage: [() => import('./DrawDemoPage'), () => import('./DrawDemoPage.vue')],
    ProcDetailPage: [() => import('./ProcDetailPage'), () => import('./ProcDetailPage.vue')],
  }),
}
