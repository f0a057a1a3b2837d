// WeChat payments. In a browser, a dialog stands in for WeChat. It posts the payment notification to the merchant's
// URL, which is the demo school itself.
import { randomUUID } from 'node:crypto'
import { day, Refusal, type Area, type Ask } from '../area'
import { accountOf, enter, keyOf, markPaid, numberOf, ownAccount, unpaidOrder } from '../bank'
import type { Row } from '../query'
import { bookTuition } from './fees'

export default (): Area => ({
  tables: {
    /** Prepared orders: `noticed` once the app has reported them, `paid` once WeChat has the money. */
    wechat_orders: { hidden: true, rows: [] },

    srv_fin_net_pay_account: () =>
      ['o2o', '学费'].map((use_for) => ({
        pay_type: '微信',
        use_for,
        pay_arg: '<p>PAY_APPID#wx0000000000000000;PAY_KEY#only-for-trying-out</p>',
        create_time: day(-200, '10:00'),
      })),
  },

  services: {
    Srv_wechat_recharge_service: notice,
    srv_Wechat_Actual_charge_service: notice,
    srv_wechat_o2o_Trade_service: (ask) => {
      const order = unpaidOrder(ask.school, { order_id: ask.data.order_id })
      if (numberOf(order) !== ask.data.order_no) throw new Refusal('订单不存在')
      keyOf(ask, ownAccount(ask)).state = '已使用'
      return notice(ask)
    },
  },

  paths: {
    '/qvsys/wx/unifiedorder': ({ url, school, user }) => {
      const { out_trade_no, total_fee, type } = Object.fromEntries(url.searchParams)
      const refuse = (return_msg: string) => ({ return_code: 'FAIL', return_msg, resultMessage: return_msg })
      const orders = school.store.rows('wechat_orders')
      if (!/^[1-9]\d*$/.test(total_fee ?? '')) return refuse('金额错误')
      if (orders.some((row) => row.out_trade_no === out_trade_no && row.paid)) return refuse('订单已支付')
      if (type === 'o2o') {
        const { order_amount } = unpaidOrder(school, { number: out_trade_no })
        if (Math.round(Number(order_amount) * 100) !== Number(total_fee)) return refuse('金额与订单不符')
      }
      // A repeated request gets the existing order, not a second one.
      let order = orders.find((row) => row.out_trade_no === out_trade_no && row.total_fee === total_fee)
      if (!order) {
        const prepared = { prepay_id: `wx${randomUUID()}`, nonce_str: randomUUID(), sign: randomUUID() }
        order = { ...prepared, out_trade_no, total_fee, type, user_number: user.user_number }
        orders.push(order)
      }
      const { prepay_id, nonce_str, sign } = order
      const mch_id = `${url.origin}/anonymous/wechat/notify`
      return {
        return_code: 'SUCCESS',
        return_msg: 'OK',
        result_code: 'SUCCESS',
        mch_id,
        prepay_id,
        nonce_str,
        sign,
      }
    },

    '/anonymous/wechat/notify': (ask) => {
      const { query, school } = ask
      const order = school.store.rows('wechat_orders').find((row) => row.prepay_id === query.prepay_id)
      if (!order?.noticed || order.paid) throw new Refusal('订单不存在或已支付')
      order.paid = true
      const account = accountOf(school, 'user_number', order.user_number)
      const bring = (trade: Row) => account && enter(school, account, Number(order.total_fee) / 100, trade)
      if (order.type === 'recharge')
        bring({ trade_type: '充值', trade_details: '微信充值', order_no: order.out_trade_no })
      if (order.type === 'o2o' && !payOrder(order, ask))
        bring({ trade_type: '退款', trade_details: '订单已支付或已关闭，微信付款退回钱包' })
      if (order.type === 'tuition') bookTuition(order, ask)
      return { state: 'SUCCESS' }
    },

    '/qvsys/anonymous/weixin/orderquery': ({ url, school }) => {
      const order_no = url.searchParams.get('order_no')
      const isPaid = school.store
        .rows('wechat_orders')
        .some((row) => row.out_trade_no === order_no && row.paid)
      return { messages: isPaid ? 'SUCCESS' : '订单未支付' }
    },
  },
})

/** Returns false if the order was closed, or paid in another way, while the buyer was paying in WeChat. */
function payOrder({ out_trade_no, total_fee }: Row, ask: Ask): boolean {
  const { school } = ask
  let bought: Row
  try {
    bought = unpaidOrder(school, { number: out_trade_no })
  } catch {
    return false
  }
  // A payment by code may have been deleted, and ordered again with the same number and a higher amount.
  if (Math.round(Number(bought.order_amount) * 100) !== Number(total_fee)) return false
  markPaid(school, bought)
  // After a payment by WeChat, the app does not take the goods out of the stock, so the school does.
  const movement = { order_id: bought.id, io_mode: '下单' }
  if (bought.order_code) school.store.add('srv_rear_mall_goods_supply_number', movement, ask)
  return true
}

/** Marks an order as reported. The app reports each order before it opens WeChat. */
function notice({ data, school, user }: Ask): Row {
  const order = school.store.rows('wechat_orders').find((row) => row.prepay_id === data.trade_sn)
  const isRight =
    order?.sign === data.sign && order?.total_fee === data.charge_amount && order?.out_trade_no === data.tx_no
  if (!order || !isRight || data.recharge_no !== user.user_number) throw new Refusal('微信订单不存在')
  Object.assign(order, { noticed: true, optionids: data.optionids })
  return { resultCode: 'SUCCESS' }
}
