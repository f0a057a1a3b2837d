import { desc, eq, isSameText, textOf } from '../../backend/records'
import { orderLines, orders, refreshOrderList } from '../../campus/orders/orders'
import { rowButtons } from '../../campus/orders/rowButtons'
import { plainDetail, plainList, text, type Expression, type Scope } from '../../runtime'
import EvaluationCard from './EvaluationCard.vue'
import {
  closeShownOrder,
  closeTappedOrder,
  opening,
  paying,
  tapped,
  upOutOrItem,
  zuoItem,
} from './operations'
import OrderCard from './OrderCard.vue'
import OrderSheet from './OrderSheet.vue'
import { resumeStock } from './returns'
import { buttonsOfLine, buttonsOfOrder, isUnpaid } from './rules'
import type { OrderWithLines } from './tables'
import { hasPaid, together } from './together'

const columns = { order_code: text(), order_status: text(), is_parent: text(), parent_order_code: text() }
const children = { service: orderLines, by: { order_code: 'order_code' } } as const

// Leaves out parent orders: they have no lines, and would be offered for payment beside their parts.
const ownOrders = {
  service: orders,
  columns,
  where: [({ user }: Scope) => eq('create_user', user.user_number), eq('is_parent', '否')],
}

const payItem = paying(tapped)
function closedMerchant({ parts = [], ...order }: OrderWithLines): string | false {
  const closed = [order, ...parts].find(({ merchant_state }) => merchant_state !== '正常')
  return !!closed && `商户已${textOf(closed.merchant_state)}无法支付`
}

const tab = (label: string) => ({ label, proc_data_type: label })
/** The names of the tabs, such as `toApprovedByMe`, don't describe their content. The labels do. */
const tabs = {
  all: tab('全部'),
  mine: tab('待付款'),
  gotoOrder: tab('待发货'),
  toApprovedByMe: tab('配送中'),
  toApprovedByMea: tab('待自取'),
}

export const orderBasicList = plainList({
  ...ownOrders,
  title: '我的订单',
  orders: [desc('create_time')], // a checkout with several merchants opens this list, with its orders on top
  children: [children, ...together],
  callbackJs: ({ ctrl }) => resumeStock(ctrl.app),
  tabs,
  startTab: ({ params }) => Object.keys(tabs)[Number(params.data_sq) - 1] ?? 'all',
  card: OrderCard,
  detail: 'orderBasicDetail',
  on: { to_order_basic_list_switch_tab: ({ ctrl }) => ctrl.refreshPage() },
  actions: rowButtons(({ ctrl, item }) => buttonsOfOrder(item, hasPaid(ctrl, item)), {
    caOrderTip: closeTappedOrder,
    payItem: {
      ...payItem,
      look: 'solid',
      check: async (scope) => (await payItem.check!(scope)) || closedMerchant(scope.item),
    },
    orderDetailsParcelList: opening('配送状态', 'orderDetailsParcelList'),
    GoodsAppraise: { ...opening('去评价', 'GoodsAppraise'), look: 'solid' },
    orderDetailsZiquList: opening('收货', 'orderDetailsZiquList'),
  }),
})

const isBuyer: Expression<boolean> = ({ record, user }) =>
  !!user.user_number && isSameText(record.create_user, user.user_number)
const whileUnpaid = {
  place: 'footer',
  hidden: (scope: Scope) => !isBuyer(scope) || !isUnpaid(scope.record) || hasPaid(scope.ctrl, scope.record),
} as const

export const orderBasicDetail = plainDetail({
  title: '订单详情',
  service: orders,
  columns,
  key: 'order_code',
  main: { children: [children, ...together] },
  noRecord: '没有数据',
  fields: [],
  sections: [OrderSheet],
  onClose: ({ ctrl }) => refreshOrderList(ctrl.app),
  actions: {
    caOrderTip: { ...closeShownOrder, ...whileUnpaid },
    _orderPay: { ...paying(({ record }) => record), ...whileUnpaid },
    ...rowButtons((scope) => (isBuyer(scope) ? buttonsOfLine(scope.record, scope.item) : []), {
      orderServiceAdd: {
        label: '申请售后',
        link: { url: 'orderServiceAdd', paramsMap: ({ item }) => ({ id: item.id }) },
      },
      upOutOrItem,
      zuoItem,
    }),
  },
})

export const centerEvaluationList = plainList({
  ...ownOrders,
  title: '评价中心',
  children,
  tabs: {
    'wait-evaluate': { label: '待评价', where: [eq('order_status', '待评价')] },
    'already-evaluate': { label: '已评价', where: [eq('order_status', '已完成')] },
  },
  card: EvaluationCard,
  actions: {
    GoodsAppraise: {
      ...opening('去评价', 'GoodsAppraise'),
      label: ({ ctrl }) => (ctrl.listName === 'wait-evaluate' ? '去评价' : '显示评价'),
      place: 'row',
    },
  },
})
