import { desc, eq, oneOf, reading, type Row } from '../../backend/records'
import type { Once } from '../../backend/writes'
import { findOrder } from '../../campus/orders/lostOrder'
import { ownState, plainAdd, say, text, unsent } from '../../runtime'
import type { DeclaredScreen, ChildrenInfo, Mark, Scope } from '../../runtime'
import { _orderPay, columns, inYuan, service } from './order'
import { countPackCharge } from './packing'
import StallSheet from './StallSheet.vue'
import TotalPrice from './TotalPrice.vue'

// The two forms that order the cart lines of a stall. `mainModel` is the server's summary of these lines.

const summaryService = 'srv_rear_order_cart_info_list'
const cartLines: ChildrenInfo = {
  service: 'srv_rear_order_cart_info',
  where: [({ item }) => oneOf('id', item.cart_id)],
  pageSize: false,
}
const form = { service, slots: { above: StallSheet }, noRecord: '没有数据' }

const total = text('合计：', { control: TotalPrice })
const wholeNumber: Mark<never> = { rules: { pattern: { regex: '\\d*', words: '整数' } } }
const isTakenAway = ({ ctrl }: Scope<never>) => ctrl.filters.tableware_method === '外带'
const hiddenFor =
  (method: string) =>
  ({ ctrl }: Scope<never>) =>
    ctrl.filters.tableware_method === method
const summary =
  (column: string) =>
  ({ ctrl }: Scope<never>) =>
    ctrl.mainModel[column]

const payment = ownState(() => ({ isDone: false }))

export const payDetailAdd = plainAdd({
  ...form,
  columns: { ...columns, heji: total, heji2: total },
  title: '支付详情',
  main: {
    service: summaryService,
    conditionList: [({ params }) => oneOf('cart_id', params.cart_id)],
    children: cartLines,
  },
  fields: [
    'tableware_method',
    ['packing_charge', inYuan, { computed: summary('packing_charge'), hidden: hiddenFor('堂食') }],
    ['tableware_number', wholeNumber],
    'withdrawal_time',
    'order_uid',
    'withdrawal_uid',
    'remark',
    ['heji', unsent, { computed: summary('total_pack_amount'), hidden: hiddenFor('堂食') }],
    ['heji2', unsent, { computed: summary('total_amount'), hidden: hiddenFor('外带') }],
  ],
  prefill: { tableware_method: '外带', order_uid: ({ user }) => user.user_number },
  apply: '去支付',
  actions: {
    apply: {
      name: 'add',
      label: ({ ctrl }) => (payment(ctrl).isDone ? '已支付' : '去支付'),
      disableExpr: ({ ctrl }) => payment(ctrl).isDone,
      executor: { values: orderOf, once: sameOrder },
      isStoredOnce: true,
      then: ({ ctrl, answer }) => payPlaced(ctrl, answer.ids?.[0]?.id),
    },
  },
})

function orderOf({ ctrl, params }: Scope<never>): Row {
  const { merchant_no, merchant_name, total_amount, total_pack_amount, packing_charge } = ctrl.mainModel
  const isEatenIn = ctrl.filters.tableware_method === '堂食'
  return {
    cart_id: params.cart_id,
    ...{ merchant_no, merchant_name, total_amount },
    packing_charge: isEatenIn ? 0 : packing_charge,
    order_amount: isEatenIn ? total_amount : total_pack_amount,
    pay_method: '在线支付',
  }
}

function sameOrder(scope: Scope<never>): Once {
  const { ctrl, user } = scope
  const { merchant_no, order_amount, pay_method } = orderOf(scope)
  const known = { create_user: user.user_number, merchant_no, pay_method }
  return {
    kind: `meals at ${merchant_no}`,
    note: { order_amount },
    find: (attempt) => findOrder(ctrl.api, service, known, attempt.note!.order_amount, attempt),
  }
}

/** Pays the new order. Reads it first, because the server has chosen its number. */
async function payPlaced(ctrl: DeclaredScreen, id: unknown) {
  const answer = id
    ? await ctrl.api.select(reading(service, [eq('id', id)], { queryMethod: 'selectOne' }))
    : undefined
  if (ctrl.isOver) return // the user can pay later, from the list of orders
  const [order] = answer?.data ?? []
  if (!order?.order_no) return ctrl.api.presentToast('订单数据异常!')
  payment(ctrl).isDone = await _orderPay(ctrl, order.order_no)
}

const own = ({ user }: Scope<never>) => eq('create_user', user.user_number)
/** Undefined while the ordered dishes are being read, because the form would otherwise show a charge of 0. */
function packingCharge(scope: Scope<never>): number | undefined {
  const { subCh } = scope.ctrl.mainModel
  if (!isTakenAway(scope)) return 0
  return subCh?.length ? countPackCharge(subCh) : undefined
}

/**
 * The older form, which doesn't pay. It orders from the first stall in the cart, and takes "eat in" or "take away" from
 * the user's latest order.
 */
export const payDetail = plainAdd({
  ...form,
  columns,
  title: '订单确认',
  refreshWhenViewEnter: true,
  main: { service: summaryService, conditionList: [own], children: cartLines },
  lookups: {
    maina: {
      service,
      queryMethod: 'selectOne',
      conditionList: [own],
      orders: [desc('create_time')],
    },
  },
  fields: [
    ['order_uid', unsent],
    ['tableware_method', unsent],
    ['create_time', unsent],
    ['packing_charge', inYuan, { computed: packingCharge }],
    ['tableware_number', wholeNumber],
    'withdrawal_time',
    'remark',
  ],
  prefill: {
    order_uid: ({ ctrl }) => ctrl.lookups.maina?.[0]?.order_uid,
    tableware_method: ({ ctrl }) => ctrl.lookups.maina?.[0]?.tableware_method,
    create_time: ({ ctrl }) => ctrl.lookups.maina?.[0]?.create_time,
  },
  apply: '提交订单',
  actions: {
    apply: {
      name: 'orderAdd',
      permissionService: undefined,
      // Without the lines, the packing charge is not known.
      disableExpr: ({ ctrl }) => ctrl.isFormLocked || !ctrl.mainModel.subCh?.length,
      executor: {
        values: ({ ctrl, user, record }) => {
          const { merchant_name, total_amount, delivery_fee, cart_id } = ctrl.mainModel
          return {
            ...{ merchant_name, total_amount, delivery_fee: delivery_fee ?? null, cart_id },
            create_user: user.user_number,
            remark: record.remark ?? '',
            tableware_number: record.tableware_number ?? null,
            withdrawal_uid: '',
            withdrawal_time: ctrl.field('withdrawal_time').serviceValue || null,
          }
        },
        successBy: 'state',
        failureTip: '操作失败',
      },
      isStoredOnce: true,
      then: say('操作成功'),
    },
  },
})
