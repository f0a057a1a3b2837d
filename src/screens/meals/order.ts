import { priceText } from '../../backend/money'
import { desc, eq } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { walletOf } from '../../campus/wallet/service'
import { datetime, input, note, select, text } from '../../runtime'
import type { DeclaredScreen, ChildrenInfo, LoaderInfo, Mark } from '../../runtime'

// The columns and reads that all screens about canteen orders share.

const count = (label: string) => input(label, undefined, { inputType: 'number' })
const decimal = (label: string) => input(label, undefined, { filter: { ruleType: 'eq' } })

export const columns = {
  pay_signature: input('支付账户签名'),
  pay_ccount_name: input('支付账户名'),
  scene_seq: count('现场收费序号'),
  get_signature: input('收款账户签名'),
  get_ccount_name: input('收款账户名'),
  order_no: input('订单号'),
  merchant_name: input('商户名称'),
  order_status: select('订单状态', [
    '待付款',
    '已付款',
    '待制作',
    '待领餐',
    '待评价',
    '已完成',
    '已退单',
    '关闭',
  ]),
  merchant_address: input('商户地址'),
  order_amount: decimal('订单金额'),
  order_uid: input('订餐人'),
  estimate_withdrawal_time: input('预计领餐时间'),
  withdrawal_time: datetime('领餐时间'),
  tableware_number: count('餐具份数'),
  tableware_method: select('就餐方式', ['堂食', '外带']),
  real_name: input('待领餐人名称'),
  withdrawal_uid: input('代领餐人'),
  discount_amount: decimal('优惠金额'),
  total_amount: decimal('菜肴总金额'),
  back_time: input('退单时间'),
  ordering_no: input('支付编码'),
  order_time: input('支付时间'),
  pay_method: select('支付方式', ['现场收费', '在线支付']),
  back_status: input('退单审批单状态'),
  invoice_no: input('票据编码'),
  packing_charge: decimal('打包费'),
  delivery_fee: decimal('配送费'),
  merchant_no: input('商户编号', undefined, { filter: false }), // merchants only see their own orders
  remark: input('备注'),
  create_time: text('下单时间'),
  merchant_description: note('商户描述'),
}
export type OrderColumn = keyof typeof columns

export const inYuan: Mark<never> = { display: ({ value }) => priceText(value, '¥') }

export const service = 'srv_rear_order_info_basic'

export const orderLines = {
  service: 'srv_rear_order_info_details',
  by: { order_no: 'order_no' },
} satisfies ChildrenInfo<OrderColumn>

/** The order that a screen was opened for, with its lines. */
export const orderByNumber = {
  service,
  conditionList: [({ params }) => eq('order_no', params.order_no)],
  orders: [desc('create_time')],
  children: orderLines,
} satisfies LoaderInfo<OrderColumn>

/**
 * Pays an order by its `order_no`: an `orderId` would mean an order of the shop. Returns whether it is paid, which the
 * result of a WeChat payment doesn't tell.
 */
export async function _orderPay({ app }: DeclaredScreen, order_no: Value): Promise<boolean> {
  await walletOf(app).order_Payment({ app_id: '020', order_no })
  return walletOf(app).hasPaid(order_no)
}
