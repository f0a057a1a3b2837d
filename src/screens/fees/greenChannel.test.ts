import { describe, expect, it } from 'vitest'
import type { DeclaredScreen } from '../../runtime'
import { fakeApp, hold, refusal, rows, teacher } from '../../testing/fakeApp'
import * as green from './greenChannel'
import { GreenPassPage } from './GreenPassPage'

const service = 'srv_stu_aid_financially_green_apply'
const student = { uid: '7', user_number: 'S7', user_type: '2' }
const file = { file_no: 'F1', fileurl: '/a.png' }
const filled = { deferred_amount: '3000.5', repayment_time: '2018-11-30', family_population: '4' }

it.each([
  [student, [{ colName: 'uid', ruleType: 'eq', value: 'S7' }]],
  [teacher, []],
])('the list for the user %o is filtered by %j', async (user, condition) => {
  const { open, asked, opened } = fakeApp({ user })
  const screen = await open(green.greenApplyDreskList)
  for (const proc_state of ['待提交', '草稿']) await screen.openRow({ proc_state })
  expect(asked.filter(({ sourceType }) => !sourceType)).toMatchObject([
    { serviceName: `${service}_select`, condition },
  ])
  expect(opened.map(([name]) => name)).toEqual(['greenApplyDreskUpdate', 'greenApplyDreskDetail'])
})

it.each([
  ['dresk', 'greenApplyDreskUpdate'], // although the detail screen is that of another school
  ['pelmo', 'greenApplyPelmoUpdate'],
  [undefined, 'greenApplyPelmoUpdate'],
] as const)('an application that was sent back at the school %s is corrected on %s', async (school, form) => {
  const { open, opened } = fakeApp({ user: student, school, answer: () => rows({ proc_state: '待提交' }) })
  await (await open(green.greenApplyPelmoDetail, { proc_instance_no: 'P1' })).onActionClick('editLink')
  expect(opened.map(([name]) => name)).toEqual([form])
})

it('shows an error instead of an empty list if the attachments could not be read', async () => {
  const answers = [undefined, rows(file)]
  const { open } = fakeApp({
    answer: {
      [`${service}_select`]: rows({ id: 1, file_list: 'F1' }),
      srv_qvfile_service_select: () => answers.shift(),
    },
  })
  const { group, files } = (
    await open(green.greenApplyDreskDetail, { id: 1, proc_instance_no: 'P1', biz_no: 'B1' })
  ).field('file_list')
  expect([group!.status, files]).toEqual(['catch', []])
  await group!.retry()
  expect(group!.value).toEqual([file])
})

describe('the form', () => {
  function fill(screen: DeclaredScreen, values: object) {
    Object.assign(screen.record, filled, values)
    screen.field('file_list').addFiles([file])
  }

  it.each([
    ['Dresk', {}, '请至少上传一个附件!'],
    ['Pelmo', { deferred_amount: '11000.01' }, '请至少上传一张图片!'],
    ['Tavro', { deferred_amount: '11000.01' }, '只允许最高缓交金额（含贷款）11000，如有特殊情况当天现场处理'],
    ['Tavro', { deferred_amount: '' }, '请至少上传一个附件!'],
  ] as const)('of %s rejects %o without an attachment: "%s"', async (school, values, objection) => {
    const { open, seen } = fakeApp({ user: student })
    const screen = await open(green[`greenApply${school}Add`])
    fill(screen, values)
    screen.field('file_list').dropFile(file)
    await screen.onActionClick('gopost')
    expect(seen).toEqual([objection])
  })

  it.each([
    ['Dresk', { deferred_amount: '0.05', relatives_mobile: '0571-8812345' }, true],
    ['Dresk', { deferred_amount: '012' }, false],
    ['Dresk', { deferred_amount: '12.345' }, false],
    ['Dresk', { repayment_time: '' }, false],
    ['Tavro', { relatives_mobile: '086-13800000001' }, false],
    ['Pelmo', { relatives_mobile: '086-19800000001' }, true],
    ['Pelmo', { relatives_mobile: '12900000001' }, false],
  ] as const)('of %s accepts the values %o: %s', async (school, values, isSent) => {
    const { open, written } = fakeApp({ user: student, answer: () => rows(file) })
    const screen = await open(green[`greenApply${school}Add`])
    fill(screen, values)
    await screen.onActionClick('gopost')
    expect(written(service)).toHaveLength(Number(isSent))
  })

  it('shows no amount if the fees could not be read', async () => {
    const screen = await fakeApp({ user: student }).open(green.greenApplyPelmoAdd)
    expect(screen.field('shouldAmount').text).toBe('--')
  })

  it('stays open after a refusal, and updates the welcome screens only after a success', async () => {
    const starts = [refusal('已经申请过'), { state: 'SUCCESS', proc_instance_no: 'P1', biz_no: 'B1' }]
    const { app, open, seen, written, asked } = fakeApp({
      user: student,
      answer: {
        [service]: () => starts.shift(),
        srv_fin_new_should_charge_amount_spot_select: rows({ fin_name: '学费', charge_amount: 5000 }),
      },
    })
    app.users.userStuInfo = { student_no: 'N7', ksh: 'K7' }
    app.events.subscribe('to_update_welcome_step', () => seen.push('published'))
    const screen = await open(green.greenApplyPelmoAdd)
    expect(asked[0]!.condition).toMatchObject([{ value: '6' }, { colName: 'ks_no', value: 'K7' }])
    expect(screen.field('shouldAmount').value).toBe('5000.00')
    fill(screen, {})
    await screen.onActionClick('gopost')
    await screen.onActionClick('gopost')
    expect(seen).toEqual([
      '已经申请过',
      'published',
      ['ProcDetailPage', { proc_instance_no: 'P1', biz_no: 'B1' }],
      'closed',
    ])
    expect(written(service)[1]).toEqual({
      uid: 'S7',
      stu_no: 'N7',
      school_year: 6,
      file_list: 'F1',
      ...filled,
    })
  })
})

describe('the edit screen', () => {
  const process = { id: 5, proc_instance_no: 'P1', biz_no: 'B1' }
  const row = {
    ...process,
    ...filled,
    uid: 'S7',
    school_year: 6,
    proc_state: '待提交',
    handle_user: '何',
    file_list: 'F1',
  }
  const answer = {
    [`${service}_select`]: rows(row),
    [service]: { state: 'SUCCESS' },
    srv_qvfile_service_select: hold,
  } as const

  it('submits the same process again without its state, even before the attachments are read', async () => {
    const { app, open, seen, asked } = fakeApp({ user: student, answer })
    app.events.subscribe('to_update_welcome_step', () => seen.push('published'))
    await (await open(green.greenApplyTavroUpdate, process)).onActionClick('blurcheckamount')
    expect(asked.at(-1)).toMatchObject({
      proc_name: 'proc-stu-aid-financially-green-apply',
      proc_instance_no: 'P1',
    })
    expect(asked.at(-1)!.data).toEqual({ ...filled, file_list: 'F1', biz_no: 'B1' })
    expect(seen).toEqual(['是否确认提交?', 'published', 'closed'])
  })

  it('requires an attachment once it is known that there is none', async () => {
    const { open, seen, held } = fakeApp({ user: student, answer })
    const screen = await open(green.greenApplyPelmoUpdate, process)
    await held[0]!.release(rows())
    await screen.onActionClick('blurcheckamount')
    expect([seen, screen.record.file_list]).toEqual([['请至少上传一个附件!'], ''])
  })
})

it.each([
  [undefined, rows(), ['greenApplyPelmoAdd', {}]],
  ['tavro', rows({ proc_state: '待提交' }, {}), ['greenApplyTavroUpdate', { proc_state: '待提交' }]],
  ['dresk', rows({ proc_state: '完成' }), ['greenApplyDreskDetail', { proc_state: '完成' }]],
  ['pelmo', refusal('无权限'), '查询绿色通道信息异常'],
  ['pelmo', undefined, '查询绿色通道信息异常'],
] as const)('the link from the welcome screens at %s, after %j, shows %j', async (school, answer, next) => {
  const { open, seen } = fakeApp({ user: student, school, answer: () => answer })
  await open(GreenPassPage)
  expect(seen).toEqual([next, 'closed'])
})
