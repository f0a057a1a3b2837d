// Access rules that SERVER.md requires of every server, and that the demo school enforces too.
import { beforeEach, expect, test } from 'vitest'
import type { Query, Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

const school = new School(schools[0])
const ask = askerAt(school)
beforeEach(() => school.reset())

test.each<[string, string, Row]>([
  ['commonAdd', 'srv_rear_order_merchant_dish_evaluated', { order_no: 'C20240003', merchant_no: 'M3001' }],
  ['commonUpdate', 'srv_rear_order_merchant_dish_evaluated', { dish_score: 1 }],
  ['commonUpdate', 'srv_rear_order_user_evaluated', { comment: '别来了' }],
  ['commonUpdate', 'srv_rear_order_info_details', { number: 9 }],
  ['commonUpdate', 'userService', { mobile: '13800000000' }],
  ['commonUpdate', 'srv_oa_pubinfo_addrbook_info', { cellphone_no: '13800000000' }],
  ['commonDelete', 'srv_life_circle_theme_info', {}],
  ['commonAdd', 'srv_oa_task_assign_record', { task_id: 1, assign_result: '接受' }],
  ['commonAdd', 'srv_rear_car_send', { license_plate_no: '临A·10001', driver_name: '孙伟' }],
  ['commonAdd', 'srv_rear_mall_order_basic', cheapOrder()],
])('a %s of %s that breaks a rule is refused', (method, serviceName, data) => {
  const request = () => ask('S2005', method, { serviceName, condition: where({ id: 1 }), data })
  expect(request).toThrow(/自己|别人|权限|执行人|金额/)
})

test('an approval is refused if it includes a write that the approver has no right to', () => {
  const repairs = 'srv_oa_repair_srv_repair_apply'
  const proc_name = 'proc-oa-repair-proc-repair-apply'
  const { proc_instance_no } = ask('T1002', 'startProc', { serviceName: repairs, proc_name })
  const condition = where({ id: 1 })
  const vehicle = { serviceName: 'srv_rear_car_config', interfaceName: 'update', condition }
  const service_data = [{ ...vehicle, data: [{ state: '维修' }] }]
  const pass = (more: Query) => () =>
    ask('T1001', 'approval', { proc_instance_no, data: { proc_result: 'pass' }, ...more })
  expect(pass({ service_data })).toThrow('权限')
  expect(pass({})).not.toThrow() // the refused approval was rolled back
})

test('a request for instructions that was answered takes no further reply', () => {
  const reply = { serviceName: 'srv_oa_consult_reply_info', data: { request_id: 2, reply_type: '拒绝' } }
  expect(() => ask('T1002', 'commonAdd', reply)).toThrow('已批复')
})

test('a student cannot approve their own application for the green channel', () => {
  const serviceName = 'srv_stu_aid_financially_green_apply'
  const change = { serviceName, condition: where({ uid: 'S2005' }), data: { proc_state: '完成' } }
  expect(() => ask('S2005', 'commonUpdate', change)).toThrow('权限')
})

test.each<[string, Row, string[]]>([
  ['srv_rear_order_info_basic', { order_no: 'C20240003' }, ['T1001', 'M3001']],
  ['srv_rear_order_info_details', { order_no: 'C20240003' }, ['T1001', 'M3001']],
  ['srv_rear_mall_order_basic', { order_code: 'M2024PS0002' }, ['S2001', 'S2003', 'M3001']],
  ['srv_rear_mall_order_details', { order_code: 'M2024PS0001' }, ['S2001', 'M3001']], // no courier has it yet
  ['srv_rear_mall_delivery_address', { create_user: 'S2001' }, ['S2001']],
  ['srv_rear_mall_cart_info', {}, ['T1001']],
  ['srv_rear_order_cart_info', {}, ['T1001']],
  ['srv_rear_score_score_input', { student_no: 'S2001' }, ['S2001']],
  ['srv_hr_attendance_info_record', { employee_id: 'E1001' }, ['T1001']],
  ['srv_stu_student_info_basic', { uid: '2001' }, ['T1001', 'S2001', 'M3001']],
  ['srv_fin_student_pay_statics', { uid: '2001' }, ['T1001', 'S2001', 'M3001']],
  ['srv_stu_daily_student_leave', { create_user: 'S2001' }, ['T1001', 'S2001', 'M3001']],
])('%s can be read only by the users concerned', (service, key, readers) => {
  const [goods, dish] = [
    { goods_code: 'G0002', number: 1 },
    { dish_no: 'CY0001', dish_number: 1 },
  ]
  ask('T1001', 'commonAdd', { serviceName: 'srv_rear_mall_cart_info', data: goods })
  ask('T1001', 'commonAdd', { serviceName: 'srv_rear_order_cart_info', data: dish })
  const query = { serviceName: `${service}_select`, condition: where(key) }
  const reads = (who: string) => (ask(who, 'select', query).data as Row[]).length > 0
  expect(['T1001', 'S2001', 'S2003', 'S2005', 'M3001'].filter(reads)).toEqual(readers)
})

test('without a login, only the state of a courier application can be read', () => {
  const query = {
    serviceName: 'srv_rear_mall_delivery_courier_select',
    condition: where({ user_number: 'S2003' }),
  }
  const { data } = ask('', 'select', query, '/qvsys/anonymous/')
  expect(Object.keys((data as Row[])[0]!)).toEqual(['id', 'proc_state', 'proc_instance_no', 'biz_no'])
})

/** Returns an order that states a price of 1 yuan for a notebook that costs 12. */
function cheapOrder(): Row {
  const line = { goods_code: 'G0002', number: 1, goods_price: 1 }
  const lines = { serviceName: 'srv_rear_mall_order_details', interfaceName: 'add', data: [line] }
  return { merchant_code: 'M3001', total_amount: '1.00', order_amount: '1.00', child_data_list: [lines] }
}
