import { eq, type Condition, type Row } from '../../backend/records'
import { orderLines, orders } from '../../campus/orders/orders'
import { moveStock } from '../../campus/orders/stock'
import { walletOf } from '../../campus/wallet/service'
import { say, type ActionInfo, type DeclaredScreen, type ExecutorInfo, type Expression } from '../../runtime'
import { closingOnce, returnOf } from './returns'
import { isAwaited, keyOfAll, objectionTo, payableOf, togetherText } from './together'

// The changes that a buyer makes to an order and its lines.

function change(
  service: string,
  rowOf: Expression<Row>,
  values: Row,
  keyOf: (row: Row) => Condition<'id'> = ({ id }) => eq('id', id),
): ExecutorInfo<never> {
  return {
    service,
    queryMethod: 'commonUpdate',
    conditionList: [(scope) => keyOf(rowOf(scope))],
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
  keyOf?: (row: Row) => Condition<'id'>,
): ActionInfo<never> {
  return {
    executor: change(service, rowOf, values, keyOf),
    then: [(scope) => Object.assign(rowOf(scope), values), say(tip), 'reload'],
  }
}

export const tapped: Expression<Row> = ({ item }) => item
const closed = { order_status: '关闭' }

const withTheWhole = (rowOf: Expression<Row>): ActionInfo<never> => ({
  disableExpr: (scope) => isAwaited(scope.ctrl, rowOf(scope)),
  check: (scope) => objectionTo(scope.ctrl, rowOf(scope)),
})

const cancelling = (rowOf: Expression<Row>): ActionInfo<never> => ({
  label: '取消订单',
  look: 'outline',
  ...withTheWhole(rowOf),
  confirm: (scope) => {
    const others = togetherText(scope.ctrl, rowOf(scope))
    return others ? `${others}。您确定要全部取消吗？` : '您确定要取消此订单吗？'
  },
})

export const closeShownOrder: ActionInfo<never> = {
  ...cancelling(({ record }) => record),
  ...changeAndReload(orders, ({ record }) => record, closed, '操作成功', keyOfAll),
}

/** Cancels the tapped order in the list. Unlike the detail screen, the list also sends the stock movement. */
export const closeTappedOrder: ActionInfo<never> = {
  ...cancelling(tapped),
  executor: {
    ...change(orders, tapped, closed, keyOfAll),
    once: ({ ctrl, item }) => closingOnce(ctrl.app, returnOf(item)),
  },
  then: [({ ctrl, item }) => void moveStock(ctrl.app, returnOf(item)), say('操作成功'), 'drop', 'reload'],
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

export const paying = (rowOf: Expression<Row>): ActionInfo<never> => ({
  label: '去支付',
  ...withTheWhole(rowOf),
  confirm: (scope) => togetherText(scope.ctrl, rowOf(scope)),
  invocation: (scope) => _orderPay(scope.ctrl, rowOf(scope)),
})

async function _orderPay(ctrl: DeclaredScreen, order: Row) {
  await walletOf(ctrl.app).order_Payment({ app_id: '020', orderId: payableOf(order).id })
  await ctrl.refreshPage()
}

/** Opens a screen with the whole tapped row. */
export function opening(label: string, screen: string): ActionInfo<never> {
  return { label, invocation: ({ ctrl, item }) => ctrl.openLink(screen, item) }
}
