import { expect, it } from 'vitest'
import { eq } from '../../backend/records'
import { fakeApp, goBackFromWaits } from '../../testing/fakeApp'
import { Screen } from '../../ui/screen/Screen'
import { openProcess } from './openProcess'

const repair = { proc_name: 'proc-oa-repair-proc-repair-apply', proc_instance_no: 'P1', biz_no: 'B1' }
const record = { id: 5, proc_instance_no: 'P1' }

it.each([
  ['opens an application', repair, [record], ['repairApplyDetail', record]],
  [
    'opens an application that has no business number',
    { ...repair, id: 8, biz_no: null },
    [record],
    ['repairApplyDetail', record],
  ],
  ['tells the user to use a PC if the application no longer exists', repair, [], '该业务请在PC端处理'],
  ['says so if there is no response', repair, undefined, '没有收到答复，请稍候再试'],
  [
    'tells the user to use a PC if the process has no screen in the app',
    { ...repair, proc_name: 'proc-x' },
    [record],
    '该业务请在PC端处理',
  ],
  [
    'tells the user to use the piano screens for a piano room',
    { ...repair, proc_name: 'proc-tch-piano-room-apply' },
    [record],
    '请在“琴房预定”中处理',
  ],
  [
    'opens a task without reading its record',
    { id: 8, proc_name: 'task' },
    [],
    ['taskMgmtDetail', { id: 8, proc_name: 'task' }],
  ],
])('a tap on a work item %s', async (_, item, data, expected) => {
  const { app, asked, seen } = fakeApp({ school: 'tavro', answer: () => data && { data } })
  await openProcess(new Screen(app), item)
  expect(seen).toEqual([expected])
  if (item.proc_name === repair.proc_name) {
    const byNumber = 'biz_no' in item && item.biz_no ? [eq('biz_no', 'B1')] : []
    expect(asked.at(-1)).toMatchObject({
      serviceName: 'srv_oa_repair_srv_repair_apply_select',
      condition: [eq('proc_instance_no', 'P1'), ...byNumber],
    })
  }
})

it('a work item neither opens nor complains if the user goes back instead of waiting', async () => {
  const { app, seen } = fakeApp({ school: 'tavro', answer: { data: [record] } })
  goBackFromWaits(app.stage)
  await openProcess(new Screen(app), repair)
  expect(seen).toEqual([])
})
