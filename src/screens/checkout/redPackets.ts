import { desc, eq } from '../../backend/records'
import { plainList, text, type Expression } from '../../runtime'
import RedPacket from './RedPacket.vue'

const columns = { pickup_user: text(), used_flag: text(), is_expired: text(), activit_code: text() }

const counted =
  (label: string, tab: string): Expression<string, never> =>
  ({ ctrl }) => {
    const { totalRow } = ctrl.lists[tab]!
    return totalRow == null ? label : `${label}(${totalRow})`
  }

/** A tap on any tab reloads all three lists, because each tab shows the length of its list. */
const showing = (tab: string): { invocation: Expression<unknown, never> } => ({
  invocation: ({ ctrl }) => {
    ctrl.showTab(tab)
    return Promise.all(Object.keys(ctrl.lists).map((name) => ctrl.refreshLoader(name)))
  },
})

export const couponInfoList = plainList({
  title: '我的红包',
  service: 'srv_rear_mall_coupon_grant',
  columns,
  where: [({ user }) => eq('pickup_user', user.user_number)],
  card: RedPacket,
  readsAllTabs: true,
  tabs: {
    'not-use': {
      label: counted('未使用', 'not-use'),
      where: [eq('used_flag', '否'), eq('is_expired', '否')],
      children: {
        service: 'srv_rear_mall_goods_activities',
        by: { activit_code: 'activit_code' },
        orders: [desc('goods_code')],
        pageSize: false,
        into: 'scopes',
      },
    },
    'used-record': { label: counted('使用记录', 'used-record'), where: [eq('used_flag', '是')] },
    expired: { label: counted('已过期', 'expired'), where: [eq('used_flag', '否'), eq('is_expired', '是')] },
  },
  actions: {
    'not-use': showing('not-use'),
    'used-record': showing('used-record'),
    expired: showing('expired'),
  },
})
