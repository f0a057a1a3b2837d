import { asc, eq } from '../../backend/records'
import { orderLines, refreshOrderList } from '../../campus/orders/orders'
import { rowButtons } from '../../campus/orders/rowButtons'
import { plainList, text, type ActionInfo, type ConditionInfo } from '../../runtime'
import GroupCard from './GroupCard.vue'
import { opening } from './operations'
import { buttonsOfGroup, linesOfGroup } from './rules'

// Orders by delivery group: a parcel, the goods that wait to be picked up, or those still being prepared.

const columns = { order_code: text(), delivery_state: text() }

function groupList(
  title: string,
  where: ConditionInfo<never, 'delivery_state'>[],
  buttons: Record<string, ActionInfo<never>>,
) {
  return plainList({
    title,
    service: 'srv_rear_mall_order_details_parcel',
    columns,
    where: [
      ({ user }) => eq('create_user', user.user_number),
      { optional: ({ params }) => eq('order_code', params.order_code) },
      ...where,
    ],
    children: {
      service: orderLines,
      by: { order_code: 'order_code' },
      where: [({ item }) => linesOfGroup(item)[0], { optional: ({ item }) => linesOfGroup(item)[1] }],
      orders: [asc('create_time')],
    },
    card: GroupCard,
    onClose: ({ ctrl }) => refreshOrderList(ctrl.app),
    actions: rowButtons(({ item }) => buttonsOfGroup(item), {
      ...buttons,
      orderBasicDetail: opening('收货', 'orderBasicDetail'), // the user confirms the receipt of each line there
      receive: { ...opening('确认收货', 'waybillBasicDetail'), look: 'solid' },
      finished: opening('已完成', 'waybillBasicDetail'),
    }),
  })
}

export const orderDetailsParcelList = groupList('配送状态', [], {
  LogisticNode: opening('查看物流', 'LogisticNode'),
})

export const orderDetailsZiquList = groupList('待自取详情', [eq('delivery_state', '待自取')], {})
