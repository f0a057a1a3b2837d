// The demo school refuses requests that break the rules of SERVER.md. The end-to-end tests and the simulation run against
// the same school, and so show that it refuses nothing that the app really sends.
import { beforeEach, expect, test } from 'vitest'
import { userList } from './area'
import { markPaid } from './bank'
import { deleteFile } from './files'
import type { Query, Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'
import type { Visit } from './visit'

const school = new School(schools[0])
const ask = askerAt(school)
beforeEach(() => school.reset())

const [order, line] = ['srv_rear_mall_order_basic', 'srv_rear_mall_order_details']
const [meal, packet] = ['srv_rear_order_info_basic', 'srv_rear_mall_coupon_grant']
const [step, trip] = ['srv_stu_new_register_record', 'srv_rear_car_out']
const [track, hour] = ['srv_rear_mall_delivery_track_record', 'srv_tch_piano_reserve_time_unit_info']
const stock = 'srv_rear_mall_goods_supply_number'

/** Returns an order of one notebook, which costs 12 yuan. */
function notebook(ordered: Row, bought: Row = {}, ...more: Query[]): Row {
  const data = [{ goods_code: 'G0002', number: 1, ...bought }]
  const child_data_list = [{ serviceName: line, interfaceName: 'add', data }, ...more]
  return { merchant_code: 'M3001', total_amount: '12.00', order_amount: '12.00', ...ordered, child_data_list }
}
const gift = { serviceName: packet, interfaceName: 'add', data: [{ coupon_code: 'C0001' }] }
const pens = {
  serviceName: `${line}_select`,
  interfaceName: 'add',
  data: [{ goods_code: 'G0003', number: 1 }],
}
const part = (data: Row) => ({ serviceName: order, interfaceName: 'add', data: [data] })
const byCode = { merchant_code: 'M3001', pay_method: '现场收费', order_amount: 0.01 }

type Case = [
  rule: string,
  who: string,
  act: string,
  method: string,
  service: string,
  key: Row,
  data: Row | Row[],
  refusal: string,
]

// prettier-ignore
test.each<Case>([
  ['W2', 'T1001', 'offers a package to all phones', 'commonUpdate', 'srv_app_version_control', { id: 1 }, { fileurl: '/x' }, '权限'],
  ['W2', 'S2005', 'changes a price', 'commonUpdate', 'srv_rear_mall_goods_info', { id: 1 }, { price: 1 }, '权限'],
  ['W2', 'S2001', 'changes their grade', 'commonUpdate', 'srv_rear_score_score_input', { id: 1 }, { overall_results: 99 }, '权限'],

  ['M1', 'S2005', 'orders at a lower price', 'commonAdd', order, {}, notebook({ total_amount: 1, order_amount: 1 }), '金额'],
  ['M1', 'S2005', 'orders without the delivery fee', 'commonAdd', order, {}, notebook({}, { delivery_mode: '配送' }), '金额'],
  ['M1', 'S2005', 'orders a negative number', 'commonAdd', order, {}, notebook({ total_amount: -12 }, { number: -1 }), '数量'],
  ['M1', 'S2005', 'sends a second order with a wrong price', 'commonAdd', order, {}, [notebook({}), notebook({ order_amount: 1 })], '金额'],
  ['M1', 'S2005', 'hides goods behind another name', 'commonAdd', order, {}, notebook({}, {}, pens), '金额'],
  ['M1', 'S2005', 'adds goods to a parent order', 'commonAdd', order, {}, { ...byCode, child_data_list: [part(notebook({})), pens] }, '订单有误'],
  ['M1', 'S2005', 'lowers the sum of a parent order by an update', 'commonAdd', order, {}, { merchant_code: 'M3001', total_amount: 1, order_amount: 1, child_data_list: [part(notebook({})), { ...part({ total_amount: -11, order_amount: -11 }), interfaceName: 'update', condition: where({ id: -1 }) }] }, '金额'],
  ['M1', 'S2005', 'orders half a notebook', 'commonAdd', order, {}, notebook({ total_amount: 6, order_amount: 6 }, { number: 0.5 }), '数量'],
  ['M1', 'S2005', 'pays another shop for the goods', 'commonAdd', order, {}, notebook({ merchant_code: 'M3102' }), '商品不存在'],
  ['M1', 'S2001', 'adds goods to an order', 'commonAdd', line, {}, { order_code: 'M2024S20011250', goods_code: 'G0002', number: 1 }, '权限'],
  ['M1', 'S2001', 'changes what an order costs', 'commonUpdate', order, { id: 2 }, { order_amount: 1 }, '权限'],
  ['M2', 'S2001', 'marks an order as paid', 'commonUpdate', order, { id: 2 }, { pay_status: '是' }, '权限'],
  ['M2', 'S2001', 'receives unpaid goods', 'commonUpdate', order, { id: 2 }, { order_status: '待评价' }, '待付款'],
  ['M2', 'S2001', 'marks a meal as paid', 'commonUpdate', meal, { id: 1 }, { order_status: '已付款' }, '尚未支付'],
  ['M2', 'S2002', 'marks their own meal as ready', 'commonUpdate', meal, { id: 6 }, { order_status: '待领餐' }, '待制作'],
  ['M2', 'S2005', "empties the state of another user's meal", 'commonUpdate', meal, { id: 1 }, { order_status: null }, '自己'],
  ['M2', 'T1001', 'enters the state of a refund as that of the meal', 'commonUpdate', meal, { id: 2 }, { order_status: '待退单' }, '待领餐'],
  ['M9', 'T1001', 'sets received goods back for a refund', 'commonUpdate', line, { id: 12 }, { state: '准备中' }, '权限'],
  ['M9', 'T1002', 'agrees to the refund of their own meal', 'commonAdd', `${meal}_back_seq`, { order_no: 'C20240004' }, {}, '别人'],
  ['M10', 'S2005', 'takes a red packet', 'commonAdd', packet, {}, { coupon_code: 'C0004' }, '权限'],
  ['M10', 'S2005', 'orders with a red packet that is no gift', 'commonAdd', order, {}, notebook({}, {}, gift), '红包'],
  ['M10', 'S2005', 'gets a red packet for a payment by code', 'commonAdd', order, {}, { ...byCode, child_data_list: [gift] }, '没有商品'],
  ['M11', 'T1001', 'puts paid goods back into the stock', 'commonAdd', stock, {}, { order_id: 6, io_mode: '退单' }, '没有取消'],

  ['W3', 'S2005', "empties the state of another user's request", 'commonUpdate', 'srv_oa_consult_request_info', { id: 1 }, { proc_state: null }, '权限'],
  ['W3', 'T1001', 'enters a request that is already settled', 'commonAdd', 'srv_oa_consult_request_info', {}, { proc_instance_no: 'P1', proc_state: '已批复' }, '流程'],
  ['W4', 'S2005', "changes another user's phone number", 'commonUpdate', 'userService', { uid: '2001' }, { mobile: '1' }, '别人'],
  ['W4', 'S2005', 'becomes a member of staff', 'commonUpdate', 'userService', { uid: '2005' }, { user_type: '1' }, '权限'],
  ['W4', 'T1001', "changes another user's entry", 'commonUpdate', 'srv_oa_pubinfo_addrbook_info', { person_id: '1002' }, { phone_no: '1' }, '别人'],
  ['W4', 'T1002', "accepts another user's task", 'commonAdd', 'srv_oa_task_assign_record', {}, { task_id: 1, assign_result: '接受' }, '执行人'],
  ['W4', 'T1001', 'refuses a task that is finished', 'commonAdd', 'srv_oa_task_assign_record', {}, { task_id: 6, assign_result: '拒绝' }, '完成'],
  ['W5', 'S2001', "enters another user's phone number", 'commonUpdate', 'userService', { uid: '2001' }, { mobile: '13800002005' }, '已被'],
  ['W7', 'S2005', "closes another user's order", 'commonUpdate', order, { id: 2 }, { order_status: '关闭' }, '自己'],
  ['W7', 'S2005', "receives another user's parcel", 'commonAdd', track, {}, { parcel_code: 'PC20240002', delivery_state: '已签收' }, '自己'],
  ['W2', 'T1001', "changes another stall's dish", 'commonUpdate', 'srv_rear_order_merchant_dishes', { id: 1 }, { dish_price: 1 }, '别人'],
  ['W2', 'M3001', 'changes the score of their own dish', 'commonUpdate', 'srv_rear_order_merchant_dishes', { id: 1 }, { dish_score: 5 }, '权限'],
  ['W8', 'T1001', 'rates goods that they have not bought', 'commonAdd', 'srv_rear_mall_evaluated_goods', {}, { order_code: 'M2024T10012990', goods_code: 'G0001' }, '购买'],
  ['W8', 'S2005', "rates another user's meal", 'commonAdd', 'srv_rear_order_merchant_dish_evaluated', {}, { order_no: 'C20240003' }, '自己'],
  ['W8', 'T1001', "replaces another user's score", 'commonAdd', 'srv_rear_mall_evaluated_goods', {}, { order_code: 'M2024T10012990', order_details_code: 'M2024S20011250-1' }, '购买'],
  ['W8', 'T1001', 'gives a negative score', 'commonAdd', 'srv_rear_mall_evaluated_goods', {}, { order_code: 'M2024T10012990', order_details_code: 'M2024T10012990-1', goods_code: 'G0006', goods_score: -100 }, '评分'],
  ['W8', 'S2003', 'marks a parcel that they have delivered as rated', 'commonUpdate', 'srv_rear_mall_delivery_parcel', { parcel_code: 'PC20240003' }, { evaluated_state: '已评价' }, '自己'],
  ['W9', 'S2005', "deletes another user's post", 'commonDelete', 'srv_life_circle_theme_info', { id: 1 }, {}, '别人'],
  ['W11', 'T1005', 'confirms the step of a colleague', 'commonAdd', step, {}, { uid: 'S2007', step_id: 1 }, '不负责'],
  ['W12', 'S2005', "binds another user's card", 'update', 'srv_user_card_bind_service', {}, { card_no: '60002001', user_number: 'S2005' }, '不是发给您'],
  ['W13', 'S2002', "opens the water in another user's room", 'update', 'srv_meter_valve_control', { meter_no: 'H1301', state: '开' }, {}, '没有这块表'],
  ['W15', 'T1001', 'changes a car', 'commonUpdate', 'srv_rear_car_config', { id: 1 }, { state: '维修' }, '权限'],
  ['W15', 'T1001', "notes a trip in another user's car", 'commonAdd', trip, {}, { use_car_no: 'YC0002' }, '自己'],

  ['T1', 'S2001', 'chooses a second bed', 'commonUpdate', 'srv_stu_dormitory_info_basic_student', { uid: '2001' }, { dormitory_id: '1402', dormitory_bed_no: 2 }, '已经选择'],
  ['T1', 'S2007', 'chooses a bed among women', 'commonUpdate', 'srv_stu_dormitory_info_basic_student', { uid: '2007' }, { dormitory_id: '3403', dormitory_bed_no: 1 }, '不对您开放'],
  ['T1', 'S2008', 'chooses a bed in a room of another class', 'commonUpdate', 'srv_stu_dormitory_info_basic_student', { uid: '2008' }, { dormitory_id: '3403', dormitory_bed_no: 1 }, '不对您开放'],
  ['T1', 'S2001', 'enters a bed in the student record', 'commonUpdate', 'srv_stu_student_info_basic', { uid: '2001' }, { dormitory_id: '1402' }, '别人'],
  ['T2', 'T1002', 'replies to a settled request', 'commonAdd', 'srv_oa_consult_reply_info', {}, { request_id: 2, reply_type: '拒绝' }, '已批复'],
  ['T2', 'T1002', 'forwards a settled request', 'commonAdd', 'srv_oa_consult_reply_info', {}, { request_id: 2, reply_type: '提交请示', leader_uid: 'T1003' }, '已批复'],
  ['T7', 'S2003', 'likes a post twice', 'commonAdd', 'srv_life_circle_theme_upvote', {}, { theme_id: 1 }, '点过赞'],
])('%s: the school refuses it if %s %s', (_rule, who, _act, method, serviceName, key, data, refusal) => {
  expect(() => ask(who, method, { serviceName, condition: where(key), data })).toThrow(refusal)
})

test('M1: a new order keeps no payee, stock movement or amount that its buyer has invented', () => {
  const invented = { order_no: 'X1', merchant_no: 'S2002', is_parent: '是', is_booked_out: true }
  const data = notebook({ ...invented, remark: 9 }, { total_amount: 9999, parcel_code: 'PC20240001' })
  const depend_keys = [{ depend_key: 'remark', add_col: 'number' }] // would order nine for the price of one
  const child_data_list = (data.child_data_list as Query[]).map((child) => ({ ...child, depend_keys }))
  ask('S2005', 'commonAdd', { serviceName: order, data: { ...data, child_data_list } })
  const [stored, bought] = [order, line].map((table) => school.store.rows(table).at(-1))
  expect(stored).toMatchObject({ order_no: null, merchant_no: null, is_parent: '否', is_booked_out: null })
  expect(bought).toMatchObject({ number: 1, total_amount: '12.00', parcel_code: null })
})

test('M2: a paid order is not closed with the parent order that it belongs to', () => {
  const [paid, whole] = ['M2024S20022490', 'M2024S2002'].map((code) =>
    school.store.rows(order).find(({ order_code }) => order_code === code),
  )
  markPaid(school, paid!)
  const data = { order_status: '关闭' }
  const close = () =>
    ask('S2002', 'commonUpdate', { serviceName: order, condition: where({ id: whole!.id }), data })
  expect(close).toThrow('已支付')
})

test('M5: a transfer for a meal cannot go to a friend, and its order cannot be replaced by a dearer one', () => {
  const bill = { pay_method: '扫码支付', merchant_no: 'M3001', order_no: 'WG1', order_amount: 5 }
  const place = () => ask('S2002', 'commonAdd', { serviceName: meal, data: bill })
  place()
  const signature = (uid: string) =>
    school.store.rows('bank_accounts').find(({ user_number }) => user_number === uid)!.signature
  const send = (payee: string, pay_password = '123456') => {
    const payment = { pay_signature: signature('S2002'), get_signature: signature(payee), pay_password }
    const data = { ...payment, order_no: 'WG1', trade_amount: 5, trade_details: '' }
    return ask('S2002', 'commonAdd', { serviceName: 'srv_pay_qrcode_trade_record', data }).resultCode
  }
  expect(() => send('S2005')).toThrow('收款人')
  expect([send('M3001', ''), send('M3001')]).toEqual([11, 0])
  // M3: without the answer to the transfer, the order still looks unpaid.
  const again = { serviceName: 'srv_wechat_o2o_Trade_service', data: { order_id: 'WG1' } }
  expect(() => ask('S2002', 'add', again)).toThrow('已支付')
  const key = { serviceName: meal, condition: where({ order_no: 'WG1' }) }
  expect(() => ask('S2002', 'commonUpdate', { ...key, data: { order_status: '关闭' } })).toThrow('已支付')
  school.store.rows(meal).pop()
  expect(place).toThrow('订单号')
})

const repairs = 'srv_oa_repair_srv_repair_apply'

test.each<[string, Query]>([
  ['a car', { serviceName: 'srv_rear_car_config', condition: where({ id: 1 }), data: [{ state: '维修' }] }],
  [
    "another user's application",
    { serviceName: repairs, condition: where({ id: 1 }), data: [{ remark: '' }] },
  ],
])('an approval is refused if it also changes %s', (_, change) => {
  const proc_name = 'proc-oa-repair-proc-repair-apply'
  const { proc_instance_no } = ask('T1002', 'startProc', { serviceName: repairs, proc_name })
  const pass = (more: Query) => () =>
    ask('T1001', 'approval', { proc_instance_no, data: { proc_result: 'pass' }, ...more })
  expect(pass({ service_data: [{ ...change, interfaceName: 'update' }] })).toThrow(/权限|别人/)
  expect(pass({})).not.toThrow() // the refused approval was rolled back
})

const greenChannel = 'srv_stu_aid_financially_green_apply'

test.each<[string, string, Query]>([
  [
    'changing its state',
    'commonUpdate',
    { condition: where({ uid: 'S2005' }), data: { proc_state: '完成' } },
  ],
  ['adding an approved one', 'commonAdd', { data: { uid: 'S2005', proc_state: '完成' } }],
  [
    'starting another process',
    'startProc',
    { proc_name: 'proc-oa-repair-proc-repair-apply', data: { uid: 'S2005' } },
  ],
])('a student cannot approve their own application by %s', (_, method, query) => {
  expect(() => ask('S2005', method, { serviceName: greenChannel, ...query })).toThrow(/权限|流程/)
})

test.each([
  ['06-05 08:30', '06-09 12:00', '1', '2.5'], // from Friday until noon on Tuesday
  ['06-05 08:30', '06-09 12:00', '5', '5'],
  ['06-01 09:00', '06-02 09:00', '1', '1'],
  ['06-01 14:35', '06-02 14:35', '1', '1'],
  ['06-01 09:00', '06-01 10:00', '0.1', '0.1'],
  ['06-05 18:00', '06-07 20:00', '', ''], // a weekend, for which a student need not type any days
])(
  'T3: a leave from %s until %s has at least its working days: "%s" days are stored as "%s"',
  (begin, end, typed, days) => {
    const serviceName = 'srv_hr_daily_leave_apply'
    const leave = {
      leave_begin_time: `2026-${begin}:00`,
      leave_end_time: `2026-${end}:00`,
      leave_days: typed,
    }
    const apply = (data: Row) =>
      ask('T1001', 'startProc', { serviceName, proc_name: 'proc-hr-daily-leave-apply', data })
    apply(leave)
    expect(school.store.rows(serviceName).at(-1)!.leave_days).toBe(days)
    const unreadable = leave.leave_begin_time.replaceAll('-', '/') // would count as no day at all
    expect(() => apply({ ...leave, leave_begin_time: unreadable })).toThrow('时间')
  },
)

test('W12: a student can bind the new card that the office has issued, but not the old one', () => {
  const issued = { condition: where({ uid: '2001' }), data: { phone_card: '60009999' } }
  ask('T1001', 'commonUpdate', { serviceName: 'srv_stu_student_info_basic', ...issued })
  const bind = (card_no: string) => () =>
    ask('S2001', 'update', {
      serviceName: 'srv_user_card_bind_service',
      data: { card_no, user_number: 'S2001' },
    })
  expect(bind('60002001')).toThrow('不是发给您')
  expect(bind('60009999')).not.toThrow()
})

test('T6: nobody can book a fourth piano hour on a day, nor an hour for somebody else', () => {
  const free = { piano_no: 'A102', use_date: school.store.rows(hour).at(-1)!.use_date }
  const book =
    (time_unit: string, apply_person = 'S2005') =>
    () => {
      const data = [{ user_state: '已预订', apply_person }]
      ask('S2005', 'commonUpdate', { serviceName: hour, condition: where({ ...free, time_unit }), data })
    }
  expect(book('8:00-9:00', 'S2001')).toThrow('本人')
  for (const time of ['8:00-9:00', '9:00-10:00', '10:00-11:00']) book(time)()
  expect(book('11:00-12:00')).toThrow('3小时')
})

test.each<[string, Row, string[]]>([
  [meal, { order_no: 'C20240003' }, ['T1001', 'M3001']],
  ['srv_rear_order_info_details', { order_no: 'C20240003' }, ['T1001', 'M3001']],
  [order, { order_code: 'M2024PS0002' }, ['S2001', 'S2003', 'M3001']],
  [line, { order_code: 'M2024PS0001' }, ['S2001', 'S2003', 'M3001']], // no courier has it yet
  ['srv_rear_mall_delivery_address', { create_user: 'S2001' }, ['S2001']],
  ['srv_rear_mall_cart_info', {}, ['T1001']],
  ['srv_rear_order_cart_info', {}, ['T1001']],
  ['srv_rear_score_score_input', { student_no: 'S2001' }, ['S2001']],
  ['srv_hr_attendance_info_record', { employee_id: 'E1001' }, ['T1001']],
  ['srv_stu_student_info_basic', { uid: '2001' }, ['T1001', 'S2001']],
  ['srv_fin_student_pay_statics', { uid: '2001' }, ['T1001', 'S2001']],
  ['srv_stu_daily_student_leave', { create_user: 'S2001' }, ['T1001', 'S2001']],
  ['srv_proc_record_service', { remark: '考试周不能提前离校' }, ['T1001', 'S2001']], // of that student's leave
  [
    'srv_proc_instance_service',
    { service: 'srv_stu_aid_financially_green_apply', create_user: 'S2005' },
    ['T1001', 'S2005'],
  ],
  ['srv_stu_new_entrance_info_app', { uid: '2001' }, ['T1001', 'S2001']],
  ['srv_fin_expense_report', { create_user: 'T1001' }, ['T1001']], // with the bank account
  ['srv_fin_expense_detail_list', { mian_id: 1 }, ['T1001']],
  ['srv_hr_daily_leave_apply', { create_user: 'T1001' }, ['T1001']],
  ['srv_rear_mall_delivery_parcel', { parcel_code: 'PC20240001' }, ['S2001', 'S2003']], // no courier has it yet
  ['srv_rear_mall_delivery_parcel', { parcel_code: 'PC20240101' }, ['T1001']], // of another courier
  // Nobody can find a row by what they may not read.
  ['userService', { id_card: '990101200509212012' }, ['S2001']],
  ['srv_stu_student_info_basic_one', { identity_no: '990101200509212012' }, ['T1001', 'S2001']],
  ['srv_stu_student_info_basic_one', { home_phone: '13800002001' }, ['T1001', 'S2001']],
  ['srv_stu_student_info_basic_one', { class_id: '01011' }, ['T1001', 'S2001', 'S2003', 'S2005', 'M3001']], // the address book
  ['srv_public_person_info_basic', { identity_no: '990101200509212012' }, ['S2001']],
  ['srv_life_circle_theme_info', { create_user: 'S2005', is_anonymous: '是' }, ['S2005']],
  [hour, { apply_person: 'S2001', room_code: '123456' }, ['S2001']],
  [`${hour}_order_time`, { room_code: '123456' }, ['S2001']],
  ['srv_qvfile_service', { file_no: 'LIFE_UMBRELLA', create_user: 'S2004' }, []],
  ['srv_qvfile_service', {}, []],
])('%s with %j can be read only by the users concerned', (service, key, readers) => {
  const [goods, dish] = [
    { goods_code: 'G0002', number: 1 },
    { dish_no: 'CY0001', dish_number: 1 },
  ]
  ask('T1001', 'commonAdd', { serviceName: 'srv_rear_mall_cart_info', data: goods })
  ask('T1001', 'commonAdd', { serviceName: 'srv_rear_order_cart_info', data: dish })
  Object.assign(school.store.rows(hour)[0]!, { apply_person: 'S2001', room_code: '123456' })
  const query = { serviceName: `${service}_select`, condition: where(key) }
  const reads = (who: string) => (ask(who, 'select', query).data as Row[]).length > 0
  expect(['T1001', 'S2001', 'S2003', 'S2005', 'M3001'].filter(reads)).toEqual(readers)
})

test.each<[string, Row, string]>([
  ['srv_oa_business_trip', { create_user: 'T1001', together_action: 'T1003' }, 'T1003'], // for their expense report
  ['srv_oa_publicity_led_apply', { create_user: 'T1001', applicant_id: 'T1003' }, 'T1003'],
  ['srv_oa_sealmgmt_seal_apply', { create_user: 'T1001', user_d1: userList(['T1003', '刘芳']) }, 'T1003'],
  ['srv_oa_reception_ofc_rcpt_apply', { create_user: 'T1001', recepter: 'T1003' }, 'T1003'], // the host of a visit
  ['srv_rear_car_apply', { create_user: 'T1003', car_apply_no: 'YC0002' }, 'T1007'], // the driver
])('%s with %j can be read by %s, who has neither written nor decided it', (service, data, reader) => {
  Object.assign(school.store.rows(service)[1]!, data)
  const query = { serviceName: `${service}_select`, condition: where(data) }
  expect(ask(reader, 'select', query).data).toHaveLength(1)
})

test('an application can be read by the user to whom it is handed over, even by a merchant', () => {
  const waiting = school.store.rows('instances').filter((row) => row.is_finsh === 0 && row.step_no !== -1)
  for (const instance of waiting) instance.handler = 'M3001'
  const unread = waiting.filter(({ service, proc_instance_no }) => {
    const query = { serviceName: `${service}_select`, condition: where({ proc_instance_no }) }
    return !(ask('M3001', 'select', query).data as Row[]).length
  })
  // The app would show the refunds of others as the user's own.
  expect(new Set(unread.map(({ service }) => service))).toEqual(new Set(['srv_rear_mall_order_service']))
})

test('W15: the driver of a car can note its trips, and the fleet can give a car to its approver', () => {
  const note = (who: string) => () =>
    ask(who, 'commonAdd', { serviceName: trip, data: { use_car_no: 'YC0002' } })
  expect(note('T1007')).not.toThrow()
  expect(note('T1008')).toThrow('驾驶')

  const service = 'srv_rear_car_apply'
  const { proc_instance_no } = ask('T1002', 'startProc', {
    serviceName: service,
    proc_name: 'proc-rear-car-apply',
  })
  const car = { license_plate_no: '临A·10003', driver_no: 'SJ0001', driver_name: '孙伟' }
  const service_data = [{ serviceName: 'srv_rear_car_send', interfaceName: 'add', data: [car] }]
  const pass = () =>
    ask('T1005', 'approval', { proc_instance_no, data: { proc_result: 'pass' }, service_data })
  pass()
  expect(pass).not.toThrow()
})

test("S7: a stall's owner can delete the pictures of their dish that the office has uploaded, but no others", () => {
  const [dish, post] = ['srv_rear_order_merchant_dishes', 'srv_life_circle_theme_info'].map(
    (name) => school.store.rows(name)[0]!,
  )
  const remove = (user_number: string, file_no: string) => {
    const file = { file_no, fileurl: `/${file_no}.png`, create_user: 'T1002' }
    school.store.rows('srv_qvfile_service').push(file)
    const query = { fileurl: file.fileurl }
    return deleteFile({ school, user: school.account(user_number), query } as unknown as Visit).resultCode
  }
  dish!.file_url = 'F1'
  expect([remove('S2001', 'F1'), remove('M3001', 'F1')]).toEqual(['FAILURE', 'SUCCESS'])
  dish!.file_url = post!.file_url = 'F2' // entered in the dish by its owner
  expect(remove('M3001', 'F2')).toBe('FAILURE')
})

test('a reply does not name a user who is anonymous in the same thread, except to that user', () => {
  const themes = 'srv_life_circle_theme_info'
  const add = (who: string, data: Row) => {
    ask(who, 'commonAdd', { serviceName: themes, data: { parent_id: 1, ...data } })
    return school.store.rows(themes).at(-1)!.id
  }
  const [secret, open] = ['是', '否'].map((is_anonymous) =>
    add('S2005', { theme_type: 'comment', is_anonymous }),
  )
  add('S2001', { theme_type: 'reply', reply_id: secret }) // the app doesn't know whom it answers
  add('S2001', { theme_type: 'reply', reply_id: open, reply_user: 'S2005' })
  const named = (who: string) => {
    const condition = where({ create_user: who, theme_type: 'reply', parent_id: 1 })
    const { data } = ask(who, 'select', { serviceName: `${themes}_list_select`, condition })
    return (data as Row[]).slice(-2).map(({ reply_user }) => reply_user)
  }
  expect([named('S2001'), named('S2005')]).toEqual([
    [null, 'S2005'],
    ['S2005', 'S2005'],
  ])
})

test('without a login, only the state of a courier application can be read', () => {
  const read = (key: Row) => {
    const query = { serviceName: 'srv_rear_mall_delivery_courier_select', condition: where(key) }
    return ask('', 'select', query, '/qvsys/anonymous/').data as Row[]
  }
  expect(Object.keys(read({ user_number: 'S2003' })[0]!)).toEqual([
    'id',
    'proc_state',
    'proc_instance_no',
    'biz_no',
  ])
  expect(read({ telephone: '13800002003' })).toEqual([])
})

test('W16: a write does not tell whether a guessed identity number is right', () => {
  const guess = (identity_no: string) => {
    const condition = where({ uid: '2001', identity_no })
    return ask('S2005', 'commonUpdate', {
      serviceName: 'srv_public_person_info_basic',
      condition,
      data: { qq: '1' },
    }).resultMessage
  }
  expect(guess('990101200509212012')).toBe(guess('1'))
})

test('W1: a request inside an application does not tell who else has applied for the green channel', () => {
  const serviceName = 'srv_stu_aid_financially_green_apply'
  const change = { serviceName, interfaceName: 'update', condition: where({ uid: 'S2002' }), data: {} }
  const proc_name = 'proc-stu-aid-financially-green-apply'
  const application = { serviceName, proc_name, data: { uid: 'S2005' }, service_data: [change] }
  expect(ask('S2005', 'startProc', application).resultMessage).toBe('提交成功')
})

test('W16: an application does not tell whose identity number its author has guessed', () => {
  const data = { contact_name: '990101198206151013' }
  const proc_name = 'proc-oa-repair-proc-repair-apply'
  ask('S2005', 'startProc', { serviceName: repairs, proc_name, data })
  expect(school.store.rows(repairs).at(-1)!.user_disp).toBe('刘洋')
})

test('a student cannot announce a meeting through the address for reads', () => {
  const query = { serviceName: 'srv_oa_meeting_meeting_apply', info_type: 'meeting', data: { id: 1 } }
  expect(() => ask('S2001', 'select', query)).toThrow('权限')
})

test('nobody can approve their own request by sending it to themselves', () => {
  const requests = 'srv_oa_consult_request_info'
  const leader_uid = userList(['T1001', '王老师'])
  ask('T1001', 'commonAdd', { serviceName: 'srv_send_info_to_user', data: { request_id: 1, leader_uid } })
  const settled = { condition: where({ id: 1 }), data: { proc_state: '已批复' } }
  expect(() => ask('T1001', 'commonUpdate', { serviceName: requests, ...settled })).toThrow('权限')
  expect(() => ask('T1002', 'commonUpdate', { serviceName: requests, ...settled })).not.toThrow()
})

test('M9: a meal that was collected is no longer refunded', () => {
  const collected = {
    serviceName: meal,
    condition: where({ order_no: 'C20240004' }),
    data: { order_status: '待评价' },
  }
  ask('T1002', 'commonUpdate', collected) // after the buyer has asked for the money
  const refund = { serviceName: `${meal}_back_seq`, condition: where({ order_no: 'C20240004' }) }
  expect(() => ask('M3001', 'commonAdd', refund)).toThrow('退单')
})

test.each([
  ['another student', { uid: '2001' }],
  ['other goods', { order_details_code: 'M2024T10012990-1' }],
])('a student cannot turn their returned application into one for %s', (_, data) => {
  const serviceName = 'srv_stu_daily_student_leave'
  const { proc_instance_no } = school.store.rows(serviceName).find((row) => row.proc_state === '待提交')!
  const again = { serviceName, proc_instance_no: String(proc_instance_no), data }
  expect(() => ask('S2003', 'startProc', again)).toThrow('权限')
})
