import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { eq, type Response } from '../../backend/records'
import type { Services } from '../../backend/services'
import { noAnswerToRead, noAnswerToWrite } from '../../backend/writes'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import type { AnswerTable } from '../../testing/fakeNetwork'
import { AddFamily } from './AddFamily'
import { choice, free, taken } from './beds'
import { newEntranceInfoUpdate } from './itinerary'
import { RegisterScheduling } from './RegisterScheduling'
import { SelectBedPage } from './SelectBedPage'
import { WriteInfor } from './WriteInfor'

const user = { uid: '8', user_number: 'S8', user_type: '2', id_card: 'ID8' }

/** A school whose `answer` table the test may change between two taps. */
function schoolWith(table: AnswerTable) {
  const answer: AnswerTable = { userService_select: rows(user), ...table }
  const fake = fakeApp({ user, answer })
  const hubReloads = vi.fn()
  fake.app.events.subscribe('to_update_welcome_step', hubReloads)
  const writes = () =>
    fake.asked.filter(({ data }) => data).map(({ queryMethod, data }) => [queryMethod, data])
  return { ...fake, answer, hubReloads, writes }
}

describe('the information form', () => {
  const entrance = { clothes_size: '170#', shoe_size: '40', address: '青山县' }
  const person = { mobile_phone: '1', qq: '2', email: 'a@b', height: '170', weight: '60', blood_type: 'O' }
  const card = { bank_account: '62', open_bank: '青山支行' }
  const complete = {
    srv_stu_student_info_basic_one_select: rows({ identity_no: 'ID8' }),
    srv_public_person_info_basic_one_select: rows({ uid: '8', ...person, native_place: '临江' }),
    srv_stu_new_entrance_info_app_select: rows({ uid: '8', ...entrance, arrived: '机场' }),
    srv_public_bank_account_select: rows({ ...card, bank_category: '2' }),
    srv_public_family_member_select: rows({ id: 1 }),
    srv_stu_new_entrance_info_app: rows(),
    srv_public_person_info_basic: rows(),
    srv_public_bank_account: rows(),
  }

  it.each([
    [refusal('不行'), '不行'],
    [undefined, noAnswerToWrite],
  ])(
    'stops after a failed write (%j), and sends everything again on the next attempt',
    async (failure, message) => {
      const { open, answer, asked, writes, seen, hubReloads, isLoading } = schoolWith({
        ...complete,
        srv_public_person_info_basic: failure,
      })
      const form = await open(WriteInfor)
      await form.change()
      expect([seen.at(-1), isLoading(), writes().length]).toEqual([message, false, 2])
      expect(hubReloads).toHaveBeenCalledTimes(failure ? 0 : 1) // without a response, it may be stored
      hubReloads.mockClear()

      answer.srv_public_person_info_basic = rows()
      await form.change()
      expect(asked.slice(-3).map(({ queryMethod, data }) => [queryMethod, data])).toEqual(
        [entrance, person, { ...card, bank_category: 2 }].map((row) => ['commonUpdate', [row]]),
      )
      expect(seen.slice(-2)).toEqual(['保存成功！', 'closed'])
      expect(hubReloads).toHaveBeenCalledOnce()
    },
  )

  it('reads the bank row again if it is unknown, also after an insert without a response', async () => {
    const { open, answer, writes, toasts } = schoolWith({
      ...complete,
      srv_public_bank_account_select: undefined,
      srv_public_bank_account: undefined,
    })
    const form = await open(WriteInfor)
    Object.assign(form.form.value!.bank, card, { bank_category: '中国银行' })
    await form.change()
    expect([toasts.at(-1), writes().length]).toEqual([noAnswerToRead, 2])

    answer.srv_public_bank_account_select = rows()
    await form.change()
    expect(writes().at(-1)).toEqual(['commonAdd', [{ ...card, bank_category: 4, fk_identity_no: 'ID8' }]])

    answer.srv_public_bank_account_select = rows({ bank_account: 'stored' })
    await form.change()
    expect(writes().at(-1)).toEqual(['commonUpdate', [{ ...card, bank_category: 4 }]])
  })

  it('can be saved even if the school refuses to read the entrance row', async () => {
    const { open, seen } = schoolWith({
      ...complete,
      srv_stu_new_entrance_info_app_select: { ...refusal('无权限'), data: [] },
    })
    const form = await open(WriteInfor)
    Object.assign(form.form.value!.entrance, entrance)
    await form.change()
    expect(seen.slice(-2)).toEqual(['保存成功！', 'closed'])
  })

  it.each(['user_number', 'uid'])(
    'can be saved even if the school finds the person only by %s',
    async (column) => {
      const { open, seen } = schoolWith({
        ...complete,
        srv_public_person_info_basic_one_select: ({ condition }) =>
          rows(...(condition![0]!.colName === column ? [person] : [])),
      })
      const form = await open(WriteInfor)
      Object.assign(form.form.value!.person, person)
      await form.change()
      expect(seen.slice(-2)).toEqual(['保存成功！', 'closed'])
    },
  )

  it.each(['srv_public_person_info_basic_one_select', 'srv_stu_new_entrance_info_app_select'])(
    'does not claim to have saved a student for whom the school has no row (%s)',
    async (missing) => {
      const { open, seen } = schoolWith({ ...complete, [missing]: rows() })
      const form = await open(WriteInfor)
      Object.assign(form.form.value!, { person: { ...person }, entrance: { ...entrance } })
      await form.change()
      expect(seen.at(-1)).toBe('无法获取人员信息，请联系管理员')
    },
  )

  it('no longer shows a family member whose deletion was stored without a response', async () => {
    const { open, answer } = schoolWith({ ...complete, srv_public_family_member: undefined })
    const form = await open(WriteInfor)
    answer.srv_public_family_member_select = rows()
    await form.isdelete({ id: 1 })
    await settled()
    expect(form.familyInfos.value).toEqual([])
  })

  it('reads the family again if it got no response, and does not report it as missing', async () => {
    const { open, writes, toasts } = schoolWith({ ...complete, srv_public_family_member_select: undefined })
    await (await open(WriteInfor)).change()
    expect([toasts, writes()]).toEqual([[noAnswerToRead, noAnswerToRead, noAnswerToRead], []])
  })

  it('can be submitted right after the first family member was added, while the list is still loading', async () => {
    const { open, answer, held, seen } = schoolWith({ ...complete, srv_public_family_member_select: rows() })
    const form = await open(WriteInfor)
    answer.srv_public_family_member_select = hold
    await form.jumpaddpage()
    const saving = form.change()
    await held[0]!.release(rows({ id: 1 }))
    await saving
    expect(seen.slice(-2)).toEqual(['保存成功！', 'closed'])
  })

  it('shows no message and no question if the user leaves while the family is loading', async () => {
    const { open, held, seen } = schoolWith({ ...complete, srv_public_family_member_select: hold })
    const form = await open(WriteInfor)
    Object.assign(form.form.value!.bank, card, { bank_category: '中国银行' })
    const saving = form.change()
    form.end()
    await held[0]!.release(rows({ id: 1 }))
    await saving
    expect(seen).toEqual([])
  })

  it.each([
    [{ srv_stu_new_entrance_info_app_select: rows({}) }, '请填写联系地址！'],
    [{ srv_public_family_member_select: rows() }, '请完善家庭成员信息！'],
    [
      { srv_stu_student_info_basic_one_select: rows({ identity_no: 'null' }) },
      '无法获取人员信息，请联系管理员',
    ],
  ])('writes nothing with %j', async (lack, message) => {
    const { open, writes, seen } = schoolWith({ ...complete, ...lack })
    const form = await open(WriteInfor)
    Object.assign(form.form.value!.bank, card, { bank_category: '中国银行' })
    await form.change()
    expect([[...new Set(seen)], writes()]).toEqual([[message], []]) // some are shown at the start, too
  })
})

it.each<[string, new (app: Services) => WriteInfor | RegisterScheduling, object | undefined, string]>([
  ['the information form stays usable after a refusal', WriteInfor, refusal('无权限'), 'list'],
  ['the information form offers a retry if there was no response', WriteInfor, undefined, 'catch'],
  [
    'the trip form offers a retry after a refusal, because it would store empty values',
    RegisterScheduling,
    refusal(),
    'catch',
  ],
  ['the trip form offers a retry if there was no response', RegisterScheduling, undefined, 'catch'],
])('without the entrance row, %s', async (_, Form, failure, status) => {
  const { open } = fakeApp({
    user,
    answer: ({ serviceName }) =>
      serviceName === 'srv_stu_new_entrance_info_app_select' ? failure : rows(user),
  })
  expect((await open(Form)).form.status).toBe(status)
})

describe('the family popover', () => {
  const member = {
    full_name: '何',
    relationship: '父亲',
    occupation: '司机',
    telephone: '1',
    postal_address: ' ',
  }
  const added = {
    is_urgent_contact: '1',
    fk_identity_no: 'ID8',
    other_contact: '1',
    healthy_status: '1',
    work_unit: '1',
  }

  it.each([
    [
      { queryMethod: 'commonAdd' },
      [['commonAdd', [{ ...member, ...added, email: 'family@campus.example' }]]],
    ],
    [
      { queryMethod: 'commonUpdate', id: 3, is_urgent_contact: '0', work_unit: '车队' },
      [['commonUpdate', [{ ...member, is_urgent_contact: '0' }]]],
    ],
    [{ queryMethod: 'commonAdd', signid: 'null' }, []],
  ])('opened with %j writes %j', async (params, expected) => {
    const { open, writes } = schoolWith({ srv_public_family_member: rows() })
    await (await open(AddFamily, { ...member, signid: 'ID8', ...params })).applyfn()
    expect(writes()).toEqual(expected)
  })
})

describe('the choice of a bed', () => {
  const room = {
    house_id: 'R1',
    room_name: '301',
    house_num: 2,
    class_id: 7,
    is_class_blend: 0,
    fin_no: 'F1',
  }
  const bed = ['commonUpdate', [{ dormitory_id: 'R1', dormitory_bed_no: 2 }]]
  const fee = ['add', [{ uid: '8', chargeYear: 6, enrollmentYear: '2018', finNo: 'F1', finType: '住宿费' }]]

  it.each([
    [{}, [bed, fee], 'closed'],
    [{ srv_stu_dormitory_info_basic_student: refusal('已被占用') }, [bed], '已被占用'],
    [
      { srv_stu_dormitory_info_basic_select: rows({ ...room, fin_no: '' }) },
      [],
      '您确认选择301宿舍2号床位吗？',
    ],
  ])('with the responses %j writes %j', async (trouble, expected, last) => {
    const { open, writes, seen, isLoading } = schoolWith({
      srv_stu_student_info_basic_select: rows({ gender: '女', class_id: '7' }),
      srv_stu_dormitory_info_basic_select: rows(room),
      srv_stu_dormitory_bed_num_select: rows({ house_num: 2, bed_num: 2 }),
      srv_stu_dormitory_info_basic_student: rows(),
      srv_stu_dormitory_upd_payable: rows(),
      ...trouble,
    })
    const beds = await open(SelectBedPage)
    beds.selectchange(true, 1, 0)
    await beds.postselect()
    expect([writes(), seen.at(-1), isLoading(), beds.isTicked(1, 0)]).toEqual([expected, last, false, true])
  })

  it('also stores the fee if the school takes 30 seconds to store the bed', async () => {
    const slowly = () => new Promise<Response>((stored) => setTimeout(() => stored(rows()), 30_000))
    const { open, writes } = schoolWith({
      srv_stu_student_info_basic_select: rows({ gender: '女', class_id: '7' }),
      srv_stu_dormitory_info_basic_select: rows(room),
      srv_stu_dormitory_bed_num_select: rows({ house_num: 2, bed_num: 2 }),
      srv_stu_dormitory_info_basic_student: slowly,
      srv_stu_dormitory_upd_payable: rows(),
    })
    const beds = await open(SelectBedPage)
    beds.selectchange(true, 1, 0)
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const choosing = beds.postselect()
    await vi.advanceTimersByTimeAsync(31_000)
    await choosing
    expect(writes()).toEqual([bed, fee])
  })

  it('shows the remaining free beds if another student was faster', async () => {
    const { open, answer, held } = schoolWith({
      srv_stu_student_info_basic_select: rows({ gender: '女', class_id: '7' }),
      srv_stu_dormitory_info_basic_select: rows(room),
      srv_stu_dormitory_bed_num_select: rows({ house_num: 2, bed_num: 2 }),
      srv_stu_dormitory_info_basic_student: refusal('已被占用'),
    })
    const beds = await open(SelectBedPage)
    beds.selectchange(true, 1, 0)
    answer.srv_stu_dormitory_bed_num_select = hold
    await beds.postselect() // doesn't wait for the beds, so the user can choose another one
    await held[0]!.release(rows({ house_num: 2, bed_num: 1 }))
    expect([beds.rooms.value![0]!.beds.value, beds.chosen]).toEqual([[free, taken], undefined])
  })

  it.each([
    ['the bed got no response', 'srv_stu_dormitory_info_basic_student', undefined],
    ['the fee got no response', 'srv_stu_dormitory_upd_payable', undefined],
    ['the fee was refused', 'srv_stu_dormitory_upd_payable', refusal('不行')],
  ])('sends only the fee on the next attempt when %s', async (_, failing, failure) => {
    const student = { gender: '女', class_id: '7' }
    const { open, answer, writes, hubReloads } = schoolWith({
      srv_stu_student_info_basic_select: rows(student),
      srv_stu_dormitory_info_basic_select: rows(room),
      srv_stu_dormitory_bed_num_select: rows({ house_num: 2, bed_num: 2 }),
      srv_stu_dormitory_info_basic_student: rows(),
      srv_stu_dormitory_upd_payable: rows(),
      [failing]: failure,
    })
    const beds = await open(SelectBedPage)
    beds.selectchange(true, 1, 0)
    answer.srv_stu_student_info_basic_select = rows({ ...student, dormitory_id: 'R1', dormitory_bed_no: 2 })
    await beds.postselect()
    expect(hubReloads).toHaveBeenCalledOnce()
    const before = writes().length

    answer[failing] = rows()
    const again = await open(SelectBedPage)
    await settled()
    expect(again).toMatchObject({ isSelBed: true, lacksFee: true })
    await again.postselect()
    expect(writes().slice(before)).toEqual([fee])
    expect((await open(SelectBedPage)).lacksFee).toBe(false)
  })

  it('does not ask for a refused fee again after the user has left the screen', async () => {
    const { app, open, answer, writes, hubReloads } = schoolWith({
      srv_stu_student_info_basic_select: rows({ dormitory_id: 'R1', dormitory_bed_no: 2 }),
      srv_stu_dormitory_info_basic_select: rows(room),
      srv_stu_dormitory_upd_payable: refusal('该生免缴住宿费'),
    })
    await app.notebook.put({ what: choice })
    const beds = await open(SelectBedPage)
    await beds.postselect()
    expect([beds.lacksFee, hubReloads.mock.calls.length]).toEqual([true, 1])
    expect((await open(SelectBedPage)).lacksFee).toBe(false)

    answer.srv_stu_dormitory_upd_payable = rows()
    await beds.postselect()
    expect(writes()).toEqual([fee, fee])
  })

  it('does not claim that there are no rooms if the school has not stored the gender', async () => {
    const { open, seen } = schoolWith({ srv_stu_student_info_basic_select: rows({ class_id: '7' }) })
    await open(SelectBedPage)
    await settled()
    expect(seen).toEqual(['无法获取人员信息，请联系管理员', 'closed'])
  })

  it('offers a retry after a failed refresh, which has removed the rooms', async () => {
    const { open, answer } = schoolWith({
      srv_stu_student_info_basic_select: rows({ gender: '女', class_id: '7' }),
      srv_stu_dormitory_info_basic_select: rows(room),
    })
    const beds = await open(SelectBedPage)
    for (const rooms of [undefined, rows(room)]) {
      answer.srv_stu_dormitory_info_basic_select = rooms
      beds.refreshLoaderIndex()
      await settled()
      expect([beds.rooms.hasFailed, beds.rooms.value?.length]).toEqual(rooms ? [false, 1] : [true, undefined])
    }
  })
})

describe('the arrival trip', () => {
  const trip = {
    accompanying_number: '2',
    arrived: '机场',
    arrival_time: '2018-08-20 10:00:37',
    vehicle_type: '飞机',
    train_no: 'CA1',
    remark: '两件行李',
  }
  const stored = (row: object) => ({
    srv_stu_new_entrance_info_app_select: rows({ id: 5, uid: '8', address: '青山县', ...row }),
    srv_stu_new_entrance_info_app: rows(),
  })

  it.each([
    ['step', (open: Open) => open(RegisterScheduling).then((form) => form.registerScheSubmit())],
    ['menu entry', (open: Open) => open(newEntranceInfoUpdate).then((form) => form.onActionClick('updated'))],
  ])('that is opened from the %s is sent unchanged, including its exact time', async (_, save) => {
    const { open, asked, seen, hubReloads } = schoolWith(stored(trip))
    await save(open)
    await settled()
    expect([asked.at(-1)!.condition, asked.at(-1)!.data]).toEqual([[eq('uid', '8')], [trip]])
    expect(seen.slice(-2)).toEqual(['设置成功!', 'closed'])
    expect(hubReloads).toHaveBeenCalledOnce()
  })

  it('is reported as saved only if the school has a row for the student', async () => {
    const { open, answer, seen } = schoolWith({
      ...stored({}),
      srv_stu_new_entrance_info_app_select: rows(),
      srv_rear_arrived_info_select: rows({ arrived_place: '机场' }),
    })
    const form = await open(RegisterScheduling)
    Object.assign(form.form.value!.trip, { accompanying_number: '1', arrived: '机场' })
    await form.registerScheSubmit()
    expect(seen.at(-1)).toBe('无法获取人员信息，请联系管理员')

    answer.srv_stu_new_entrance_info_app_select = rows({ uid: '8' })
    await form.registerScheSubmit()
    expect(seen.slice(-2)).toEqual(['设置成功!', 'closed'])
  })

  it('shows "请选择" if no means of transport was chosen', async () => {
    const { open } = schoolWith(stored({ ...trip, vehicle_type: '000' }))
    expect((await open(newEntranceInfoUpdate)).field('vehicle_type').text).toBe('请选择')
  })

  it.each([
    [trip, false],
    [{}, true],
  ])('with the row %j, but without the list of places, shows a retry panel: %s', async (row, hasFailed) => {
    const { open } = schoolWith({ ...stored(row), srv_rear_arrived_info_select: () => undefined })
    expect((await open(RegisterScheduling)).form.hasFailed).toBe(hasFailed)
  })

  it('can end at the eleventh place, which is on the second page', async () => {
    const places = Array.from({ length: 11 }, (_, index) => ({ arrived_place: `${index + 1}号门` }))
    const { open } = schoolWith({
      ...stored({}),
      srv_rear_arrived_info_select: ({ page }) => ({
        data: places.slice(10 * (page!.pageNo - 1), 10 * page!.pageNo),
        page: { ...page!, total: places.length },
      }),
    })
    expect((await open(RegisterScheduling)).form.value!.places).toEqual(places)
  })

  it('marks the missing fields', async () => {
    const { open, seen } = schoolWith(stored({ arrived: '机场' }))
    const form = await open(RegisterScheduling)
    await form.registerScheSubmit()
    expect([seen, form.faults]).toEqual([['请检查输入！'], { accompanying_number: true, arrived: false }])
  })
})

type Open = ReturnType<typeof fakeApp>['open']
