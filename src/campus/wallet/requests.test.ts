import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { paymentRequest, setSign, signed } from './requests'

it('signs the fields in their own order, numbers as they are sent and texts as UTF-8', () => {
  const row = {
    app_id: '020',
    pay_signature: 'sigA',
    pay_password: '123456',
    pay_account_device_key: '0123456789abcdef',
    pay_account_pay_key: 'K11',
    order_id: 77,
    is_parent: '否',
  }
  expect(setSign(row, 'SECRET1')).toBe('26AABFAAAF5F7CC8BFDB86FE8CD19AF4')
})

const account = { signature: 'sigA', manager_uid: 'T1' }
const user = { card_sid: '6001', user_number: 'T1' } // without a name
const proof = { pass: '123456', device: 'd', key: 'K11' }
const common = 'app_id pay_signature pay_password pay_account_device_key pay_account_pay_key'

it.each([
  [
    { app_id: 'cold_meter', meterNo: 'M7', order_amount: 50 },
    { serviceName: 'srv_user_recharge', modle: 'third' },
    'meter_no order_amount is_parent meter_type',
    ['M7', 50, '否', '冷水表'],
  ],
  [
    { app_id: 'newcapec_account', order_amount: 20 },
    { serviceName: 'srv_user_newcapec_recharge' },
    'card_no student_id student_name apply_amount user_number user_account',
    ['6001', '6001', '', 20, 'T1', 'T1'],
  ],
  [
    { app_id: '020', id: 77, is_parent: '否', order_amount: 9 },
    { serviceName: 'srv_pay_qrcode_trade_record_order', type: 'o2o' },
    'order_id is_parent',
    [77, '否'],
  ],
])('builds and signs the request for %o', (order, address, fields, values) => {
  const { data, ...request } = signed(paymentRequest(order, account, proof, user), 'SECRET1')
  const [row] = data as Row[]
  expect(request).toEqual({ interfaceName: 'add', queryMethod: 'add', ...address })
  expect(Object.keys(row!).join(' ')).toBe(`${common} ${fields} sign`)
  expect(Object.values(row!).slice(5, -1)).toEqual(values)
})
