import { findStored } from '../../backend/finding'
import { asc, eq, reading, type Row } from '../../backend/records'
import type { Once } from '../../backend/writes'
import { rowButtons } from '../../campus/orders/rowButtons'
import { walletOf } from '../../campus/wallet/service'
import { noticeIfPaid } from '../../campus/wallet/till'
import { allOf, plainList, reset, say } from '../../runtime'
import type { ActionInfo, Actions, ExecutorInfo, Scope, Tab } from '../../runtime'
import { customerButtons, merchantButtons, refundButtons } from './buttons'
import { _orderPay, columns, orderLines, service, type OrderColumn } from './order'
import CookCard from './CookCard.vue'
import OrderCard from './OrderCard.vue'

type Action = ActionInfo<OrderColumn>

const orders = { service, columns, children: orderLines, card: OrderCard }
const reallyCancel = '您确定要取消此订单吗？取消后不可恢复！'

const change = (values: Row): ExecutorInfo<OrderColumn> => ({
  service,
  queryMethod: 'commonUpdate',
  conditionList: [({ item }) => eq('id', item.id)],
  values: () => values,
  successBy: 'resultCode',
})

const byNumber = ({ item }: Scope<OrderColumn>) => eq('order_no', item.order_no)

// The customer's orders

const cancelOrder = (label: string, executor: Partial<ExecutorInfo<OrderColumn>>): Action => ({
  label,
  confirm: reallyCancel,
  executor: {
    service,
    queryMethod: 'commonUpdate',
    conditionList: [byNumber],
    successBy: 'state',
    failureTip: '操作失败',
    ...executor,
  },
  then: [say('操作成功'), 'reload'],
})
const open = (label: string, url: string): Action => ({
  label,
  link: { url, paramsMap: ({ item }) => ({ order_no: item.order_no }) },
})
/** A change that removes an order from the tab "待领餐". Its card in "全部" stays, but must lose the button. */
const atPickup = (label: string, values: Row, tip: string): Action => ({
  label,
  executor: change(values),
  then: [
    say(tip),
    ({ ctrl, item }) => {
      Object.assign(item, values)
      const pickups = ctrl.lists['wait-to-fetch']!
      for (const order of pickups.rows.filter(({ id }) => id === item.id)) pickups.drop(order)
    },
  ],
})
const inState = (label: string): Tab<OrderColumn> => ({ label, where: [eq('order_status', label)] })

export const myOrderList = plainList({
  ...orders,
  title: '我的订单',
  where: [({ user }) => eq('create_user', user.user_number)],
  tabs: {
    'my-all': { label: '全部', detail: 'myOrderDetail' },
    'wait-to-pay': inState('待付款'),
    'wait-to-fetch': { ...inState('待领餐'), detail: 'myOrderDetail' },
    'wait-to-comment': inState('待评价'),
  },
  readsAllTabs: true,
  actions: rowButtons<OrderColumn>(({ ctrl, item }) => customerButtons(item, walletOf(ctrl.app)), {
    cancelOrderTip: {
      ...cancelOrder('取消订单', { values: () => ({ order_status: '关闭' }) }),
      check: ({ ctrl, item }) => noticeIfPaid(ctrl.app, item.order_no),
    },
    // The servers expect this delete at the address for updates.
    deleteOrderTip: cancelOrder('删除订单', { request: { interfaceName: 'delete', data: undefined } }),
    _orderPay: {
      label: '去支付',
      look: 'solid',
      invocation: async ({ ctrl, item }) => {
        await _orderPay(ctrl, item.order_no)
        await ctrl.refreshPage()
      },
    },
    upOutOrItem: atPickup('申请退单', { back_status: '待退单' }, '已申请'),
    uporItem: atPickup('确认领餐', { order_status: '待评价' }, '领餐成功'),
    toPickupCode: { ...open('领餐码', 'OrderGetMealDetail'), look: 'solid' },
    toAppraise: { ...open('去评价', 'AppraisePage'), look: 'solid' },
  }),
})

// The merchant's orders and refunds

const ownStall = ({ user }: Scope<OrderColumn>) => eq('merchant_no', user.user_number)
/** The names of the tabs, such as `toApprovedByMe`, don't describe their content. The labels do. */
const tabOf = (label: string): Tab<OrderColumn> => ({ label, proc_data_type: label })
const done = [say('操作成功'), 'drop'] as const

const stallOrders = {
  ...orders,
  card: CookCard,
  detail: 'orderInfoBasicDetail',
  filters: allOf(columns).filter((name) => !['create_time', 'merchant_description'].includes(name)),
}

/** There is no search icon: a second tap on "全部" opens the filters. */
const searching: Actions<OrderColumn> = {
  filter: { hidden: () => true },
  reset,
  all: {
    invocation: ({ ctrl }) => {
      const opensFilters = ctrl.listName === 'all' && !ctrl.showFilter
      ctrl.showTab('all')
      return opensFilters ? ctrl.onActionClick('filter') : ctrl.refreshLoader()
    },
  },
}

export const orderInfoBasicList = plainList({
  ...stallOrders,
  title: '订单管理',
  where: [ownStall],
  tabs: {
    all: tabOf('全部'),
    mine: { ...tabOf('待制作'), orders: [asc('create_time')] }, // the oldest order comes first
    gotoOrder: tabOf('待领餐'),
    toApprovedByMe: tabOf('完成'),
  },
  actions: {
    ...searching,
    ...rowButtons<OrderColumn>(({ item }) => merchantButtons(item), {
      caOrderTip: {
        label: '关闭订单',
        confirm: reallyCancel,
        executor: change({ order_status: '关闭' }),
        then: [...done],
      },
      upOutOrItem: {
        label: '退单',
        executor: change({ back_status: '待退单' }),
        then: [say('已申请'), 'drop'],
      },
      zuoOrItem: {
        label: '制作完成',
        look: 'solid',
        confirm: '是否确认',
        executor: change({ order_status: '待领餐' }),
        then: [...done],
      },
    }),
  },
})

/** Finds a lost refund by the status of its order. Before the status changes, the refund may still be under way. */
const refundOnce = ({ ctrl, item: { order_no } }: Scope<OrderColumn>): Once => ({
  what: `refund of ${order_no}`,
  find: () =>
    findStored(
      ctrl.api,
      reading(service, [eq('order_no', order_no)]),
      ([order]) => order?.order_status === '已退单' || undefined,
    ),
})

export const chargebackInfoBasicList = plainList({
  ...stallOrders,
  title: '退单管理',
  where: [ownStall, { colName: 'back_status', ruleType: 'notnull' }],
  tabs: { all: tabOf('全部'), mine: tabOf('待退单'), toApprovedByMe: tabOf('完成') },
  actions: {
    ...searching,
    ...rowButtons<OrderColumn>(({ item }) => refundButtons(item), {
      noBasicTip: {
        label: '拒绝',
        look: 'danger',
        confirm: '是否确认',
        executor: change({ back_status: '拒绝退单' }),
        then: [...done],
      },
      okBasicTip: {
        label: '同意',
        look: 'solid',
        confirm: '是否确认',
        // An "add" without rows: the server creates the refund for the order in the condition.
        executor: {
          service: `${service}_back_seq`,
          queryMethod: 'commonAdd',
          conditionList: [byNumber],
          successBy: 'resultCode',
          once: refundOnce,
        },
        then: [...done, 'reload'],
      },
    }),
  },
})
