// Maps a `proc_name` to its detail screen and its service.
import type { SchoolTag } from '../../backend/deployment'

/** Returns the detail screen of each process at a school, by `proc_name`. */
export function getProcName2DetailPage(school?: SchoolTag): Record<string, string> {
  return { ...common, ...(school && editions[school]) }
}

/** The service of "proc-hr-daily-leave-apply" is "srv_hr_daily_leave_apply", that of "task" is "srv_task". */
export function businessService(proc_name: string): string {
  // The repair process has a second "proc-" in its name, where its service has a second "srv_".
  const name = proc_name.replace(/^proc-/, '').replaceAll('proc-', 'srv-')
  return `srv_${name.replaceAll('-', '_')}`
}

const common = {
  'proc-oa-repair-proc-repair-apply': 'repairApplyDetail',
  'proc-stu-daily-student-leave': 'dailyStudentLeaveDetail',
  'proc-oa-sealmgmt-seal-apply': 'sealApplyDetail',
  'proc-fin-expense-report': 'expenseReportDetail',
  'proc-fin-borrow-money': 'borrowMoneyDetail',
  'proc-oa-business-trip': 'businessTripInfoDetail',
  'proc-oa-publicity-market-stall-apply': 'marketstallInfoDetail',
  'proc-oa-meeting-meeting-apply': 'meetingApplyDetail',
  'proc-oa-meeting-room-reserve-apply': 'meetingroomApplyDetail',
  'proc-oa-meeting-minutes-publish-apply': 'minutesPublishApplyDetail',
  'proc-hr-daily-leave-apply': 'tchQingjiaInfoDetail',
  'proc-oa-pubinfo-notice-send': 'noticeSendDetail',
  'proc-oa-pubinfo-advice-apply': 'adviceApplyQueryDetail',
  'proc-fin-procurement-apply': 'procurementApplyDetail',
  'proc-oa-consult-request-info': 'replyList',
  'proc-stu-aid-financially-green-apply': 'greenApplyPelmoDetail',
  task: 'taskMgmtDetail',
}

const editions: Record<SchoolTag, Record<string, string>> = {
  tavro: {
    'proc-stu-aid-financially-green-apply': 'greenApplyTavroDetail',
    'proc-rear-car-apply': 'carApplyTavroDetail',
    'proc-oa-publicity-newsgather-apply': 'collectingEditingApplyDetailTavro',
    'proc-oa-publicity-led-apply': 'ledApplyDetailTavro',
    'proc-oa-elec-doc-dispatching': 'tavroElecDocInfoDetail',
    'proc-oa-consult-request-info': 'requestInfoDetail', // elsewhere leaders reply, and no process runs
    'proc-oa-reception-ofc-rcpt-apply': 'tavroVisitingApplyDetail',
    consult: 'requestInfoDetail',
  },
  pelmo: {
    'proc-rear-car-apply': 'carApplyPelmoDetail',
    'proc-oa-publicity-newsgather-apply': 'collectingEditingApplyDetailPelmo',
    'proc-oa-publicity-led-apply': 'ledApplyDetailPelmo',
    'proc-oa-elec-doc-dispatching': 'pelmoElecDocInfoDetail',
    'proc-oa-reception-ofc-rcpt-apply': 'pelmoVisitingApplyDetail',
  },
  dresk: {
    'proc-rear-car-apply': 'carApplyDreskDetail',
    'proc-oa-publicity-newsgather-apply': 'collectingEditingApplyDetailDresk',
    'proc-oa-publicity-led-apply': 'ledApplyDetailDresk',
    'proc-oa-elec-doc-dispatching': 'dreskElecDocInfoDetail',
    'proc-oa-reception-ofc-rcpt-apply': 'derskVisitingApplyDetail', // the screen's name is misspelt like this
  },
}
