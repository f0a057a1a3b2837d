import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { RowOf, Value } from '../../backend/tables'
import type { FamilyMember } from './tables'

declare module '../../backend/stage' {
  interface Params {
    WriteInfor: { end_time: Value; isOpt: number; sturegeOnline?: RowOf<'srv_stu_new_register_set'> }
    AddFamily: FamilyMember & { queryMethod: string; signid: Value }
    RegisterScheduling: { end_time: Value; isOpt: number }
    ReportCode: { user_id?: Value; step_tch_id?: string | number }
    ProfessionalIntroduction: { major_name: Value }
  }
}

const introductions = () => import('./introductions')
const introduction = () => import('./Introduction.vue')

export default {
  ...pages({
    WelHome: [() => import('./WelHome'), () => import('./WelHome.vue')],
    WriteInfor: [() => import('./WriteInfor'), () => import('./WriteInfor.vue')],
    AddFamily: [() => import('./AddFamily'), () => import('./AddFamily.vue')],
    SelectBedPage: [() => import('./SelectBedPage'), () => import('./SelectBedPage.vue')],
    RegisterScheduling: [() => import('./RegisterScheduling'), () => import('./RegisterScheduling.vue')],
    ReportCode: [() => import('./ReportCode'), () => import('./ReportCode.vue')],
    MajorIntroduce: [introductions, () => import('./MajorIntroduce.vue')],
    CollegeIntroduction: [introductions, introduction],
    ProfessionalIntroduction: [introductions, introduction],
    EnrolmentGuide: [introductions, introduction],
  }),
  ...generatedPages(() => import('./itinerary'), ['newEntranceInfoUpdate']),
}
