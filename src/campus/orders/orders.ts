import type { Services } from '../../backend/services'

// What the order screens and the delivery screens share.

export const orders = 'srv_rear_mall_order_basic'
export const orderLines = 'srv_rear_mall_order_details'

declare module '../../backend/events' {
  interface Events {
    /** A screen above the order list has closed. The list stays on its own tab, whatever `tabname` says. */
    to_order_basic_list_switch_tab: { tabname: string }
  }
}

export function refreshOrderList({ events }: Services) {
  events.publish('to_order_basic_list_switch_tab', { tabname: '配送中' })
}
