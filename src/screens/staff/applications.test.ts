import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { noAnswerToRead } from '../../backend/writes'
import { actionsAt, isDisabled } from '../../runtime/actions'
import { pickRecord } from '../../runtime/pickers'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { tchQingjiaInfoDetail, tchQingjiaInfoList, tchQingjiaInfoUpdate } from './leave'
import { sealApplyUpdate } from './seals'
import { TeachApprovalPage } from './TeachApprovalPage'
import {
  businessTripInfoAdd,
  businessTripInfoDetail,
  businessTripInfoList,
  businessTripInfoUpdate,
} from './trips'

const application = { id: 42, proc_instance_no: 'P1', biz_no: 'B1' }

it.each<[Row[], string]>([
  [[{ step_no: 5 }], 'TeachApprovalPage'],
  [[{ step_no: '5' }], 'TeachApprovalPage'],
  [[{ step_no: 4 }], 'ApprovalPage'],
  [[], 'ApprovalPage'],
])('a leave whose process is at %j is decided on %s', async (instances, expected) => {
  const { open, opened } = fakeApp({
    answer: {
      srv_to_be_done_select: { approval: 'yes' },
      srv_proc_instance_service_select: rows(...instances),
    },
  })
  await (await open(tchQingjiaInfoDetail, application)).onActionClick('approveLink')
  expect(opened.map(([name]) => name)).toEqual([expected])
})

it('a leave is not decided before its step is known, because the usual screen would not store the days', async () => {
  const steps = [undefined, undefined, rows({ step_no: 5 })]
  const { open, opened, toasts } = fakeApp({
    answer: ({ serviceName }) =>
      serviceName === 'srv_proc_instance_service_select' ? steps.shift() : { approval: 'yes' },
  })
  const screen = await open(tchQingjiaInfoDetail, application)
  await screen.onActionClick('approveLink')
  expect([opened, toasts]).toEqual([[], [noAnswerToRead]])
  await screen.onActionClick('approveLink')
  expect(opened.map(([name]) => name)).toEqual(['TeachApprovalPage'])
})

it('if the read of the right to decide got no response, the button stays enabled and reads it again', async () => {
  const rights = [undefined, undefined, { approval: 'yes' }]
  const { open, opened, toasts } = fakeApp({
    answer: ({ serviceName }) =>
      serviceName === 'srv_to_be_done_select' ? rights.shift() : rows({ ...application, step_no: 4 }),
  })
  const screen = await open(tchQingjiaInfoDetail, application)
  expect(isDisabled(screen, 'approveLink')).toBe(false)
  await screen.onActionClick('approveLink')
  expect([opened, toasts]).toEqual([[], [noAnswerToRead]])
  await screen.onActionClick('approveLink')
  expect(opened.map(([name]) => name)).toEqual(['ApprovalPage'])
})

it('the last step of a leave sends the days even if they are unchanged, and stays open after a refusal', async () => {
  const { open, asked, seen } = fakeApp({ answer: () => refusal('天数不符') })
  const previousPage = { mainModel: { leave_days: 3 } }
  await (await open(TeachApprovalPage, { proc_instance_no: 'P1', previousPage })).publicCall()
  expect(asked.map(({ service_data }) => service_data![0]!.data)).toEqual([
    [{ sick_leave_date: null, actual_leave_time_days: 3 }],
  ])
  expect(seen).toEqual(['天数不符'])
})

it.each([
  ['其他', '是', { other_transprot: '公务车', prepaid_amount: '500' }],
  ['火车', '否', {}],
])('a trip by %s with an advance (%s) also sends %j', async (trip_transprot, prepaid_flag, more) => {
  const { open, written } = fakeApp()
  const screen = await open(businessTripInfoAdd)
  const trip = { trip_range: '国内出差', trip_area: '西安', trip_cause: '开会', trip_transprot, prepaid_flag }
  Object.assign(screen.record, trip, { other_transprot: '公务车', prepaid_amount: '500' })
  await screen.onActionClick('apply')
  expect(written('srv_oa_business_trip')).toEqual([{ ...trip, trip_users: 'T1', ...more }])
})

it.each<[Row, boolean[]]>([
  [{ trip_transprot: '其他', prepaid_flag: '否' }, [false, true]],
  [{ trip_transprot: '火车', prepaid_flag: '是' }, [true, false]],
])(
  'the detail of a trip hides the fields that do not apply, also after the trip was corrected: %j',
  async (trip, expected) => {
    const { open } = fakeApp({ answer: () => rows({ ...application, ...trip }) })
    const screen = await open(businessTripInfoDetail, {
      ...application,
      trip_transprot: '飞机',
      prepaid_flag: '否',
    })
    expect(['other_transprot', 'prepaid_amount'].map((name) => screen.field(name).isHidden)).toEqual(expected)
  },
)

it('a stored trip shows the names of the travellers that the school knows', async () => {
  const { open } = fakeApp({
    replies: { modal: [{ user_number: 'T1005', user_disp: '孙伟' }] },
    answer: {
      srv_oa_business_trip_select: rows({ ...application, trip_users: 'T1003', together_action: '校外专家' }),
      srv_user_disp_select: rows({ user_number: 'T1003', user_disp: '刘芳' }),
    },
  })
  const screen = await open(businessTripInfoDetail, application)
  expect(['trip_users', 'together_action'].map((name) => screen.field(name).text)).toEqual([
    '刘芳',
    '校外专家',
  ])

  const companion = (await open(businessTripInfoUpdate, application)).field('together_action')
  companion.value = 'T1003'
  expect(companion.text).toBe('刘芳')
  await pickRecord(companion)
  expect(companion.text).toBe('孙伟')
})

it.each([
  ['proc-hr-daily-leave-apply', tchQingjiaInfoUpdate],
  ['proc-oa-business-trip', businessTripInfoUpdate],
  ['proc-oa-sealmgmt-seal-apply', sealApplyUpdate],
])(
  'the edit form of %s resubmits its own record, even if the process instance could not be read',
  async (process, Form) => {
    const { open, asked, seen } = fakeApp({
      answer: ({ serviceName }) =>
        serviceName === 'srv_proc_instance_service_select' ? undefined : rows(application),
    })
    await (await open(Form, application)).onActionClick('updated')
    const { proc_instance_no, proc_name, condition, data } = asked.at(-1)!
    expect({ proc_instance_no, proc_name, condition, data }).toEqual({
      proc_instance_no: 'P1',
      proc_name: process,
      condition: [{ colName: 'id', ruleType: 'eq', value: 42 }],
      data: { biz_no: 'B1' },
    })
    expect(seen).toEqual(['是否确认提交?', 'closed'])
  },
)

it.each([
  [{ proc_state: '待提交', create_user: 'T1' }, true],
  [{ proc_state: '返回开始' }, true],
  [{ proc_state: '待提交', create_user: 'T2' }, false],
  [{ proc_state: '部门审核', create_user: 'T1' }, false],
])('an application %j can be corrected: %s', async (state, isReturned) => {
  const row = { ...application, ...state }
  const { open, opened } = fakeApp({ answer: () => rows(row) })
  // A returned leave opens its detail first, a returned trip opens its edit form. Both have a button for the progress.
  for (const List of [tchQingjiaInfoList, businessTripInfoList]) await (await open(List)).openRow(row)
  expect(opened.map(([name]) => name)).toEqual([
    'tchQingjiaInfoDetail',
    isReturned ? 'businessTripInfoUpdate' : 'businessTripInfoDetail',
  ])
  const edit = isReturned ? ['editLink'] : []
  expect(actionsAt(await open(tchQingjiaInfoDetail, row), 'button')).toEqual([
    'approveLink',
    'procInfoLink',
    ...edit,
  ])
  expect(actionsAt(await open(businessTripInfoUpdate, row), 'button')).toEqual(['updated', 'procInfoLink'])
})
