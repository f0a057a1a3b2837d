import { adding, changing, isSameText, nested, oneOf, type Query } from '../../backend/records'
import { orderLines, orders } from '../../campus/orders/orders'
import type { OrderLine } from '../../campus/orders/tables'
import type { Parcel } from './tables'

// A parcel carries the goods of one or more orders to one receiver; a package bundles parcels for a courier.

export const couriers = 'srv_rear_mall_delivery_courier'
export const packages = 'srv_rear_mall_delivery_parcel_package'
export const parcels = 'srv_rear_mall_delivery_parcel'
export const steps = 'srv_rear_mall_delivery_track_record'

declare module '../../backend/events' {
  interface Events {
    /** The screen `CourierEvaluate` was closed, with or without a new evaluation. */
    courier_down: void
  }
}

/** The part of a parcel that belongs to one order. `is_complete` is empty until a line of that order has been read. */
export interface OrderEntry {
  tipcode: string
  is_complete: unknown
  list: OrderLine[]
}

export function entriesOf(orderCodes: string, lines: OrderLine[] = []): OrderEntry[] {
  return orderCodes.split(',').map((tipcode) => {
    const list = lines.filter(({ order_code }) => isSameText(order_code, tipcode))
    return { tipcode, is_complete: list.length ? list.at(-1)!.is_complete : '', list }
  })
}

const isComplete = ({ is_complete }: OrderEntry) => ![0, '0', ''].includes(is_complete as string)

/**
 * Returns the request that confirms a receipt. It adds the last tracking step, and contains the updates of the parcel,
 * its lines and the orders that are now complete.
 */
export function receiptOf({ parcel_code, delivery_address }: Parcel, entries: OrderEntry[]): Query {
  const complete = entries.filter(isComplete).map(({ tipcode }) => tipcode)
  const ofParcel = {
    depend_condition_keys: [
      { type: 'column', depend_key: 'parcel_code', add_col: 'parcel_code', ruleType: 'eq' },
    ],
  }
  const header = nested(changing(orders, [oneOf('order_code', complete.join())], { order_status: '待评价' }))
  const step = {
    parcel_code,
    delivery_state: '已签收',
    delivery_place: delivery_address,
    description: '您的包裹已经签收',
    remark: '您的包裹已经签收',
    child_data_list: [
      {
        ...nested(changing(parcels, [], { delivery_state: '已签收', evaluated_state: '待评价' })),
        ...ofParcel,
      },
      ...(complete.length ? [header] : []),
      { ...nested(changing(orderLines, [], { state: '已签收' })), ...ofParcel },
    ],
  }
  return adding(steps, [step])
}

/** Returns the label of the button that writes or shows the courier's evaluation, if there is one. */
export function badgeOf({ delivery_state, evaluated_state }: Parcel): '评价' | '查看' | undefined {
  if (evaluated_state === '已评价') return '查看'
  return delivery_state === '已签收' && evaluated_state === '待评价' ? '评价' : undefined
}
