import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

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
