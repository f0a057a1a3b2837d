import { describe, expect, it, vi } from 'vitest'
import type { Query, Row } from '../../backend/records'
import { actionsAt } from '../../runtime/actions'
import { fakeApp, hold, refusal, rows, settled, teacher } from '../../testing/fakeApp'
import { AddressDetailPage } from './addressBook/AddressDetailPage'
import { AddressListPage } from './addressBook/AddressListPage'
import { AddressUpdatePage } from './addressBook/AddressUpdatePage'
import { addressBook, cardOfAccount, cardOfEntry } from './addressBook/people'
import { classEntry, provisionalYears, questionOf, yearEntry } from './addressBook/studentLevels'
import { AddressdListPage } from './departments/AddressdListPage'
import { officeGuideQueryList } from './guides/guides'
import { HelpPage } from './help/HelpPage'
import { sectionsOf } from './help/sections'
import { taskMgmtDetail } from './tasks'

const where = (query?: Query) =>
  query?.condition?.map(({ colName, value }) => `${colName}=${value}`).join(' ')
const department = (dept_number: string): Row => ({ dept_number, dept_name: dept_number, dept_type: '0' })

describe('the directories', () => {
  it.each([
    [[], 'parent_number=TAVROJX dept_class=教学系/部'],
    [[department('A'), department('B')], 'parent_number=B dept_class=教学系/部'],
    [[yearEntry('2024')], 'enrollment_year=2024'],
    [
      [department('A'), yearEntry(2024), classEntry({ id: 2024 })],
      'department_id=A enrollment_year=2024 class_id=2024',
    ],
    [[yearEntry(2024), classEntry({})], undefined],
  ])('read the level after the breadcrumbs %j with the conditions %s', (path, conditions) => {
    expect(where(questionOf(path))).toBe(conditions)
  })

  it('show provisional years until the server has sent the years, and none if that fails', async () => {
    const { open, held } = fakeApp({
      answer: { deptService_select: rows(), srv_stu_student_info_basic_year_select: hold },
    })
    const { students } = await open(AddressListPage)
    expect(provisionalYears(2026)).toEqual([2017, 2025, 2024, 2023, 2022, 2021])
    expect(students.entries[0]?.dept_name).toBe('2017级学生')
    await held[0]!.release()
    expect(students.entries).toEqual([])
  })

  it('do not read the years if the read of the departments gets no response', async () => {
    const { open, asked } = fakeApp({ answer: () => undefined })
    const { students } = await open(AddressListPage)
    await students.enter(department('A'))
    expect([students.level.status, asked.some(({ serviceName }) => serviceName?.includes('year'))]).toEqual([
      'catch',
      false,
    ])
  })

  it('ignore the responses for a level that the user has left', async () => {
    const { open, held } = fakeApp({ answer: (query) => (/=[AB]$/.test(where(query) ?? '') ? hold : rows()) })
    const { staff } = await open(AddressListPage)
    void staff.enter(department('A'))
    await settled()
    await held[0]!.release(rows(department('B'))) // the people of A are read next
    void staff.enter(department('B'))
    await settled()
    await held[2]!.release(rows())
    await held[3]!.release(rows({ id: 2, name: 'of B' }))
    await held[1]!.release(rows({ id: 1, name: 'of A' }))
    expect(staff.people?.rows).toEqual([{ id: 2, name: 'of B' }])

    void staff.backTo(1)
    await staff.backTo(0)
    await held[4]!.release(rows(department('B')))
    expect([staff.entries, staff.people]).toEqual([[], undefined])
  })

  it('do nothing if the user taps the breadcrumb of the open class', async () => {
    const { open, asked } = fakeApp()
    const { students } = await open(AddressListPage)
    await students.enter(yearEntry(2024))
    await students.enter(classEntry({ id: 2024 }))
    const before = asked.length
    await students.backTo(2)
    expect([students.path.length, asked.length]).toEqual([2, before])
  })

  it('open a single top department at once, and show the department of the last breadcrumb', async () => {
    const { open } = fakeApp({
      answer: (query) => (where(query)?.endsWith('true') ? rows(department('A')) : undefined),
    })
    const { trail } = await open(AddressdListPage)
    await trail.enter(department('B'))
    await trail.backTo(1)
    expect(trail.currDept).toEqual(department('A'))
  })
})

describe('a person', () => {
  it.each([
    [cardOfEntry({ name: '李四', department: '后勤处' }), { user_disp: '李四/后勤处' }],
    [cardOfEntry({ name: '李四', department: null }), { user_disp: '李四' }],
    [cardOfAccount({ real_name: '张三', mobile: '138' }), { user_disp: '张三', cellphone_no: '138' }],
    [cardOfAccount({ real_name: '李四', gender: '男' }, {}), { name: '李四', gender: '男' }],
  ])('has the right data on the card (%#)', (card, expected) => expect(card).toMatchObject(expected))

  it.each([
    [{}, ['没有当前用户的信息!', 'closed']],
    [refusal('无权查看'), ['无权查看']],
    [{ name: '韩冬', phone_no: '8888' }, []],
  ])('with the entry %j has no number to call', async (entry, told) => {
    const { open, seen } = fakeApp({ answer: () => entry })
    const screen = await open(AddressDetailPage, { type: '1', uid: 3 })
    screen.callPhone()
    expect(seen).toEqual([...told, '暂无对方手机号码!'])
  })

  it.each([
    ['a student, whose account shows', '2', ['王', '138'], []],
    ['staff, who are told so', '1', ['', undefined], ['没有您的通讯录信息,请联系管理员!']],
  ])('without an entry of their own: %s', async (_, user_type, shown, told) => {
    const { open, seen } = fakeApp({
      user: { ...teacher, user_type, mobile: '138' },
      answer: { [`${addressBook}_select`]: {} },
    })
    const { own } = await open(AddressListPage)
    expect([own.value?.user_disp, own.value?.cellphone_no]).toEqual(shown)
    expect(seen).toEqual(told)
  })

  it.each([
    ['no retry panel if the school has no account for the person', rows(), 'list', undefined],
    ['a retry panel if the school refuses to read the account', refusal('无权查看'), 'catch', undefined],
    ['no retry panel if the account is found', rows({ user_number: 'S1', mobile: '138' }), 'list', '138'],
  ])('has %s', async (_, userService_select, status, mobile) => {
    const { open } = fakeApp({
      answer: { userService_select, srv_stu_student_info_basic_one_select: hold },
    })
    const screen = await open(AddressDetailPage, { type: 2, uid: 3 })
    expect([screen.user.status, screen.user.value?.cellphone_no]).toEqual([status, mobile])
  })

  it.each([
    ['1', addressBook, { cellphone_no: '139' }, 'person_id=7'],
    ['2', 'userService', { mobile: '139' }, 'uid=7'],
  ])(
    'of user type %s saves the phone number to %s, and keeps it on the form after a refusal',
    async (user_type, service, row, key) => {
      const { app, open, held, written, seen } = fakeApp({
        user: { uid: '7', user_type },
        answer: {
          [service]: hold,
          [`${addressBook}_select`]: { name: '王' },
          srv_stu_student_info_basic_one_select: rows({ name: '王' }),
          userService_select: rows({ uid: '7' }),
        },
      })
      const screen = await open(AddressUpdatePage)
      screen.user.value!.cellphone_no = '139'
      void screen.subUpdate()
      await settled()
      await held[0]!.release(refusal('不行'))
      expect([written(service), where(held[0]!.query)]).toEqual([[row], key])
      expect([seen, screen.user.value?.cellphone_no]).toEqual([['修改失败'], '139'])

      void screen.subUpdate()
      await settled()
      await held[1]!.release({ state: 'SUCCESS' })
      expect(app.users.user).toEqual({ uid: '7', user_type, ...(user_type === '2' && row) })
    },
  )

  it('finds a saved phone number on the next form, even if the save got no response', async () => {
    const account: Row = { uid: '7', user_type: '2', mobile: '138' }
    const { app, open } = fakeApp({
      user: { ...account },
      answer: {
        srv_stu_student_info_basic_one_select: rows({ name: '王' }),
        userService_select: () => rows({ ...account }),
        userService: ({ data }) => void Object.assign(account, [data].flat()[0]),
      },
    })
    const screen = await open(AddressUpdatePage)
    screen.user.value!.cellphone_no = '139'
    await screen.subUpdate()
    await settled()
    expect(app.users.user?.mobile).toBe('139')
  })
})

it.each<[string, Row | undefined, Row | undefined, string]>([
  ['1', undefined, undefined, 'catch'],
  ['2', undefined, undefined, 'catch'],
  ['2', rows({ name: '王' }), undefined, 'catch'],
  ['2', rows(), undefined, 'list'], // without a student record, a phone number can still be saved
])(
  'the contact form of a user of type %s shows an error instead of blank fields if a read fails (%#)',
  async (user_type, student, userService_select, status) => {
    const { open } = fakeApp({
      user: { uid: '7', user_type },
      answer: { srv_stu_student_info_basic_one_select: student, userService_select },
    })
    expect((await open(AddressUpdatePage)).user.status).toBe(status)
  },
)

it('the visible guides stay if a refresh returns none', async () => {
  const answers = [rows({ id: 1 }), rows()]
  const { open } = fakeApp({ answer: () => answers.shift() })
  const { list } = await open(officeGuideQueryList, { info_category: '教务' })
  await list.refresh()
  expect([list.rows, list.isStale]).toEqual([[{ id: 1 }], false])
})

describe('emergency help', () => {
  const duty = (help_srv_type: string, help_srv_phone: string | null) => ({ help_srv_type, help_srv_phone })
  it.each([
    [[duty('其他', '1')], '88888119'],
    [[duty('消防', '1'), duty('消防', '2')], '2'],
    [[duty('消防', null)], '88888119'],
  ])('with the duty rows %j calls the fire service at %s', (duties, phone) => {
    expect(sectionsOf(duties).map(({ duty }) => duty.help_srv_phone)).toEqual(['88888110', phone, '88888120'])
  })

  const records = 'srv_oa_emergency_online_help_record'
  const remark = 'T1进行了求助'

  it('records each call for help without waiting for a response, and dials only after a tap', async () => {
    const callAtOnce = vi.fn()
    const { open, held, seen, written } = fakeApp({
      answer: () => hold,
      device: { dialer: { callAtOnce } },
    })
    const screen = await open(HelpPage)
    await screen.change(110)
    await screen.change(120)
    await screen.change(120)
    await settled()
    const ofMedics = { help_srv_name: '值班医务室', remark }
    expect(written(records)).toEqual([{ help_srv_name: '值班警务室', remark }, ofMedics, ofMedics])
    expect([[...screen.calling], callAtOnce.mock.calls]).toEqual([[110, 120], []])
    screen.calphone(120)
    expect(callAtOnce.mock.calls).toEqual([['88888120']])

    seen.length = 0
    for (const [index, answer] of [rows(), refusal(), undefined].entries())
      await held[index + 1]!.release(answer)
    expect(seen).toEqual(['求助成功', '求助失败', '没有收到答复，求助可能没有送达，请直接呼叫！'])
  })

  it('records the name of the service on duty if it is known', async () => {
    const known = rows({ id: 3, ...duty('医务', '8120'), help_srv_name: '校医院' })
    const { open, written } = fakeApp({ answer: { srv_oa_emergency_help_service_info_select: known } })
    await (await open(HelpPage)).change(120)
    await settled()
    expect(written(records)).toEqual([{ help_srv_id: 3, help_srv_name: '校医院', remark }])
  })
})

it('a refused decision on a task is sent once after a double tap, and the screen stays open', async () => {
  const { open, written, seen } = fakeApp({ answer: { srv_oa_task_assign_record: refusal('不是执行人') } })
  const screen = await open(taskMgmtDetail, { id: 4, proc_state: '待接收' })
  await Promise.all([screen.onActionClick('apply'), screen.onActionClick('apply')])
  expect(written('srv_oa_task_assign_record')).toEqual([{ task_id: 4, assign_result: '接受' }])
  expect(seen).toEqual(['是否确认接受?', '不是执行人'])
})

it.each([
  ['待接收', ['apply', 'rejectionTask']],
  ['执行中', []], // for example accepted on another phone
])('a task that was listed as waiting and is now "%s" has the buttons %j', async (proc_state, expected) => {
  const { open } = fakeApp({ answer: () => rows({ id: 4, proc_state }) })
  expect(actionsAt(await open(taskMgmtDetail, { id: 4, proc_state: '待接收' }), 'button')).toEqual(expected)
})
