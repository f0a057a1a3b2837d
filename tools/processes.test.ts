// A process whose table has another name, or that nobody can open, fails only in the hands of its approver.
import { expect, it } from 'vitest'
import { registry } from '../src/app/registry'
import { schoolMarks, type SchoolTag } from '../src/backend/deployment'
import { businessService, getProcName2DetailPage } from '../src/campus/approval/processes'
import type { Generated } from '../src/runtime/kinds/family'

const screens = new Map(
  await Promise.all(
    [...registry].map(async ([name, page]) => [name, (await page.load()).screen as Generated] as const),
  ),
)
const starts = [...screens].flatMap(([form, { definition }]) =>
  Object.values(definition?.actionInfos ?? {}).flatMap(({ executor }) =>
    executor?.queryMethod === 'startProc' && executor.procName ? [{ form, ...executor }] : [],
  ),
)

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

const detailsAt = (Object.keys(schoolMarks) as SchoolTag[]).map(getProcName2DetailPage)

it('campus/approval/processes.ts names the detail of every process, for its approvers', () => {
  const known = detailsAt.flatMap((details) => Object.keys(details))
  const names = new Set(starts.map(({ procName }) => procName!))
  expect([...names].filter((name) => !known.includes(name))).toEqual(decidedAtDesks)
})

it('approvers can open whatever goes up with an application', () => {
  const filesOf = (screen = '') =>
    Object.values(screens.get(screen)?.definition?.fieldInfos ?? {})
      .filter(({ editor, hidden }) => editor === 'filelist' && !hidden)
      .map(({ name }) => name)
  const unseen = starts.flatMap(({ form, procName }) => {
    const shown = detailsAt.flatMap((details) => filesOf(details[procName!]))
    return filesOf(form).flatMap((name) => (shown.includes(name) ? [] : [`${name} of ${form}`]))
  })
  expect(unseen).toEqual([])
})
