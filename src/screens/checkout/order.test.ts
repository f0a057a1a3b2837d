import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { giftOf } from './discounts'
import { objectionTo, orderWrite, type Checkout } from './order'
import { groupOf, type Group } from './prices'

const line = {
  goods_code: 'G1',
  goods_name: '笔',
  price: 0.1,
  number: 3,
  supply_number: 9,
  delivery_mode: '配送',
}
const short = { subCh: [{ ...line, supply_number: '2' }] }

const group = (more?: Row): Group => ({
  ...groupOf({
    merchant_code: 'M1',
    merchant_name: '超市',
    merchant_state: '正常',
    total_amount: 0.3,
    delivery_fee: 6,
  }),
  subCh: [line],
  ...more,
})

const inMode = (delivery_mode: string) => group({ subCh: [{ ...line, delivery_mode }] })

const checkout = (resultscModel: Group[], more?: Partial<Checkout>): Checkout => ({
  resultscModel,
  delivery_date: '2018-03-05',
  delivery_time: '09:00-11:00',
  allWeight: 0,
  ...more,
})

it.each([
  ['提交订单失败', [], {}],
  ['提交订单失败', [group(), group({ subCh: [] })], {}],
  ['抱歉，您勾选的商家[超市]已经歇业', [group(), group({ merchant_state: '歇业' })], undefined],
  ['您还没有选择收货地址!', [group(short)], undefined],
  ['您还没有选择仓库地址!', [inMode('自取')], {}],
  ['您还没有选择仓库地址!', [group(), inMode('自取')], {}],
  ['抱歉，笔暂时没有货！', [group(short), group({ merchant_state: '歇业' })], {}],
  [undefined, [inMode('堂食')], undefined],
])('the checkout has the error message %s', (objection, groups, currAddress) => {
  expect(objectionTo(checkout(groups, { currAddress }))).toBe(objection)
})

it.each([
  ['配送', undefined],
  ['自取', 'D1'],
])('an order line with the delivery mode %s has the depot code %s', (delivery_mode, depot_code) => {
  const { data } = orderWrite(
    checkout([group({ subCh: [{ ...line, delivery_mode }] })], { depotAddress: { depot_code: 'D1' } }),
    'T1',
  )
  const [goods] = (data as Row[])[0]!.child_data_list[0].data
  expect([goods.depot_code, goods.no_depot_explain]).toEqual([depot_code, depot_code && '买家自提'])
})

it('sends an order at two merchants as a parent order with their orders, lines and red packets', () => {
  const groups = [
    group({ picked: { preferential_type: '满减', face_value: 5 }, remark: '快' }),
    group({
      ...{ merchant_code: 'M2', pack_charge: 2, weight: 1.5 },
      subCh: [{ ...line, delivery_mode: '自取' }],
      picked: giftOf({ coupon_code: 'C1', face_value: 3 }),
    }),
  ]
  const currAddress = { regional_build_code: 'X1', delivery_address: '1号楼301' }
  const AllDiscountOne = { preferential_type: '满减', face_value: 3, coupon_serial_no: 'H1' }
  const write = orderWrite(checkout(groups, { currAddress, AllDiscountOne }), 'T1', new Date(2018, 2, 5, 8))

  const adding = (table: string, data: Row[], add_col?: string) => ({
    ...{
      interfaceName: 'add',
      serviceName: `srv_rear_mall_${table}`,
      queryMethod: 'commonAdd',
      condition: [],
      data,
    },
    ...(add_col && { depend_keys: [{ type: 'column', depend_key: 'order_code', add_col }] }),
  })
  const lines = (delivery_mode: string) => {
    const amounts = { goods_price: 0.1, goods_amount: '0.10', number: 3, total_amount: '0.30' }
    const fixed = { discount_amount: 0, kd_discount_amount: 0, type_code: '3' }
    return adding(
      'order_details',
      [{ goods_code: 'G1', goods_name: '笔', delivery_mode, ...amounts, ...fixed }],
      'order_code',
    )
  }
  const all = {
    ...{ delivery_room_code: 'X1', delivery_address: '1号楼301', create_user: 'T1', order_status: '待付款' },
    ...{ delivery_date: '2018-3-5', delivery_time: '09:00-11:00', pay_method: '在线支付' },
  }
  const part = { ...all, total_amount: '0.30', replace_uid: '', tableware_number: '1', is_parent: '否' }
  const grant = {
    ...{ pickup_user: 'T1', pickup_amount: '1', coupon_code: 'C1', coupon_serial_no: '' },
    ...{ used_flag: '否', pickup_time: '2018-03-05 08:00:00' },
  }
  const parts = [
    {
      ...{ ...part, merchant_code: 'M1', delivery_mode: '配送', remark: '快' },
      ...{ discount_amount: 5, order_amount: '1.30', delivery_fee: 6, pack_charge: '0' },
      child_data_list: [lines('配送')],
    },
    {
      ...{ ...part, merchant_code: 'M2', delivery_mode: '自取', remark: '', delivery_weight: 1.5 },
      ...{ discount_amount: 0, order_amount: '2.30', delivery_fee: '0', pack_charge: 2 },
      child_data_list: [lines('自取'), adding('coupon_grant', [grant])],
    },
  ]
  expect(write).toEqual(
    adding('order_basic', [
      {
        ...{ ...all, merchant_code: 'M1,M2', is_parent: '是', delivery_mode: '配送,自取' },
        ...{ total_amount: '0.60', discount_amount: '5.00', kd_discount_amount: 3, order_amount: '0.60' },
        ...{ delivery_fee: '6.00', pack_charge: '2.00', delivery_volume: 0, delivery_weight: 0 },
        child_data_list: [adding('order_basic', parts, 'parent_order_code')],
      },
    ]),
  )
})
