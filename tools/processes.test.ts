// Finds mistakes that would otherwise show only when an approver opens an application.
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

/** Processes that no screen of the app decides. */
const decidedAtDesks = [
  'proc-rear-mall-delivery-courier',
  'proc-rear-mall-order-service',
  'proc-oa-college-consult-request-info',
  'proc-tch-classroom-take-up-apply',
]

const detailsAt = (Object.keys(schoolMarks) as SchoolTag[]).map(getProcName2DetailPage)

it('campus/approval/processes.ts names a detail screen for every process that is decided in the app', () => {
  const known = detailsAt.flatMap((details) => Object.keys(details))
  const names = new Set(starts.map(({ procName }) => procName!))
  expect([...names].filter((name) => !known.includes(name))).toEqual(decidedAtDesks)
})

it('the detail screen shows the approvers every attachment of an application', () => {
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
