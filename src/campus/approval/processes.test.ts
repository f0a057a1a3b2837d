import { expect, it } from 'vitest'
import { businessService, getProcName2DetailPage } from './processes'

it.each([
  ['tavro', 'greenApplyTavroDetail', 'carApplyTavroDetail', 'requestInfoDetail'],
  ['pelmo', 'greenApplyPelmoDetail', 'carApplyPelmoDetail', undefined],
  ['dresk', 'greenApplyPelmoDetail', 'carApplyDreskDetail', undefined],
  [undefined, 'greenApplyPelmoDetail', undefined, undefined],
] as const)('in the edition %s, processes open the right detail screens', (school, green, car, consult) => {
  const pages = getProcName2DetailPage(school)
  expect([
    pages['proc-stu-aid-financially-green-apply'],
    pages['proc-rear-car-apply'],
    pages.consult,
  ]).toEqual([green, car, consult])
})

it.each([
  ['proc-hr-daily-leave-apply', 'srv_hr_daily_leave_apply'],
  ['proc-oa-repair-proc-repair-apply', 'srv_oa_repair_srv_repair_apply'],
  ['task', 'srv_task'],
  ['consult', 'srv_consult'],
])('records of %s are read from %s', (proc_name, service) => expect(businessService(proc_name)).toBe(service))
