import { eq, type Row } from '../../backend/records'
import { orderLines, orders } from '../../campus/orders/orders'
import { walletOf } from '../../campus/wallet/service'
import { say, type ActionInfo, type DeclaredScreen, type ExecutorInfo, type Expression } from '../../runtime'

// The changes that a buyer makes to an order and its lines.

function change(service: string, rowOf: Expression<Row>, values: Row): ExecutorInfo<never> {
  return {
    service,
    queryMethod: 'commonUpdate',
    conditionList: [(scope) => eq('id', rowOf(scope).id)],
    values: () => values,
    successBy: 'resultCode',
  }
}

/** Changes the row on the screen too, so that its button is gone even if the next read is slow or fails. */
function changeAndReload(
  service: string,
  rowOf: Expression<Row>,
  values: Row,
  tip: string,
): ActionInfo<never> {
  return {
    executor: change(service, rowOf, values),
    then: [(scope) => Object.assign(rowOf(scope), values), say(tip), 'reload'],
  }
}

const tapped: Expression<Row> = ({ item }) => item
const closed = { order_status: '关闭' }
const cancelling = { label: '取消订单', look: 'outline', confirm: '您确定要取消此订单吗？' } as const

export const closeShownOrder: ActionInfo<never> = {
  ...cancelling,
  ...changeAndReload(orders, ({ record }) => record, closed, '操作成功'),
}

/** Only the list books a stock movement. */
export const closeTappedOrder: ActionInfo<never> = {
  ...cancelling,
  executor: change(orders, tapped, closed),
  chain: [
    {
      service: 'srv_rear_mall_goods_supply_number',
      queryMethod: 'commonAdd',
      values: ({ item }) => ({ order_id: item.id, is_parent: '否', io_mode: '退单', order_details_code: '' }),
      successBy: 'state',
    },
  ],
  completeTip: '操作成功',
  then: ['drop', 'reload'],
}

export const zuoItem: ActionInfo<never> = {
  label: '确认收货',
  look: 'solid',
  ...changeAndReload(orderLines, tapped, { back_state: '已签收' }, '操作成功'),
}

export const upOutOrItem: ActionInfo<never> = {
  label: '申请退款',
  ...changeAndReload(orderLines, tapped, { back_state: '待退款' }, '已申请'),
}

export async function _orderPay(ctrl: DeclaredScreen, order: Row) {
  await walletOf(ctrl.app).order_Payment({ app_id: '020', orderId: order.id })
  await ctrl.refreshPage()
}

/** Opens a screen with the whole tapped row. */
export function opening(label: string, screen: string): ActionInfo<never> {
  return { label, invocation: ({ ctrl, item }) => ctrl.openLink(screen, item) }
}
