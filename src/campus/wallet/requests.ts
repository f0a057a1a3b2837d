// Builds and signs the request for each kind of payment.
import { md5 } from 'js-md5'
import type { Query, Row } from '../../backend/records'
import type { SysUser } from '../../backend/users'
import type { PayAccount } from './account'
import { orderIdOf, type OrderInfo } from './till'

/** The credentials of a payment, besides the signature. */
export interface Proof {
  pass: string
  device: string
  /** A trade key. */
  key: string
}

const meters: Record<string, string | undefined> = {
  ele_meter: '电表',
  hot_meter: '热水表',
  cold_meter: '冷水表',
}

export function paymentRequest(order: OrderInfo, account: PayAccount, proof: Proof, user: SysUser): Query {
  const row = {
    app_id: order.app_id,
    pay_signature: account.signature,
    pay_password: proof.pass,
    pay_account_device_key: proof.device,
    pay_account_pay_key: proof.key,
  }
  const meter_type = meters[order.app_id]
  if (meter_type) {
    const { meterNo: meter_no, order_amount } = order
    return add('srv_user_recharge', { ...row, meter_no, order_amount, is_parent: '否', meter_type }, 'third')
  }
  if (order.app_id === 'newcapec_account') {
    return add('srv_user_newcapec_recharge', {
      ...row,
      card_no: user.card_sid,
      student_id: user.card_sid,
      student_name: user.real_name,
      apply_amount: order.order_amount,
      user_number: user.user_number,
      user_account: account.manager_uid,
    })
  }
  const paid = { order_id: orderIdOf(order), is_parent: order.is_parent }
  return { ...add('srv_pay_qrcode_trade_record_order', { ...row, ...paid }), type: 'o2o' }
}

/** Returns the request with its row signed. The row must be sent exactly as it was signed, in the same order. */
export function signed(request: Query, signKey: string): Query {
  const [row] = request.data as Row[]
  return { ...request, data: [{ ...row, sign: setSign(row!, signKey) }] }
}

export function setSign(row: Row, signKey: string): string {
  const fields = Object.entries(row).map(([name, value]) => `${name}=${value}`)
  return md5([...fields, `key=${signKey}`].join('&')).toUpperCase()
}

function add(serviceName: string, row: Row, modle?: 'third'): Query {
  // A missing value is signed and sent as the empty string.
  const data = [Object.fromEntries(Object.entries(row).map(([name, value]) => [name, value ?? '']))]
  return { serviceName, interfaceName: 'add', queryMethod: 'add', data, ...(modle && { modle }) }
}
