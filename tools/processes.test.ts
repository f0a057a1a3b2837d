// A process whose table has another name, or that nobody can open, fails only in the hands of its approver.
import { expect, it } from 'vitest'
import { registry } from '../src/app/registry'
import { schoolMarks, type SchoolTag } from '../src/backend/deployment'
import { businessService, getProcName2DetailPage } from '../src/campus/approval/processes'
import type { Generated } from '../src/runtime/kinds/family'

const screens = await Promise.all([...registry.values()].map(async (page) => (await page.load()).screen))
const starts = screens
  .flatMap((screen) => Object.values((screen as Generated).definition?.actionInfos ?? {}))
  .flatMap(({ executor }) => (executor?.queryMethod === 'startProc' && executor.procName ? [executor] : []))

it('a process is named after its table', () => {
  const misnamed = starts.filter(({ procName, service }) => businessService(procName!) !== service)
  expect(misnamed.map(({ procName, service }) => `${procName} and ${service}`)).toEqual([])
})

/** No screen of the app decides these. */
const decidedAtDesks = [
  'proc-rear-mall-delivery-courier',
  'proc-rear-mall-order-service',
  'proc-oa-college-consult-request-info',
  'proc-tch-classroom-take-up-apply',
]

it('campus/approval/processes.ts names the detail of every process, for its approvers', () => {
  const schools = Object.keys(schoolMarks) as SchoolTag[]
  const known = schools.flatMap((school) => Object.keys(getProcName2DetailPage(school)))
  const names = new Set(starts.map(({ procName }) => procName!))
  expect([...names].filter((name) => !known.includes(name))).toEqual(decidedAtDesks)
})
