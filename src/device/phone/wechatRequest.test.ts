import { expect, it } from 'vitest'
import { signature, signedRequest } from './wechatRequest'

const payment = {
  partnerid: '10000100',
  prepayid: 'wx2018',
  noncestr: 'n',
  timestamp: '1545825600999',
  sign: "WeChat's own, of the order",
  appId: 'wx1',
  payKey: 'k',
}
const sent = {
  partnerId: '10000100',
  prepayId: 'wx2018',
  nonceStr: 'n',
  timeStamp: '1545825600',
  package: 'Sign=WXPay',
  sign: '30F84A67C502B3D19FE2B99EBC9B048C',
}

it.each([
  ['with the time in seconds', payment, sent],
  ['if the school sends the merchant number as a number', { ...payment, partnerid: 10000100 as never }, sent],
])('signs a payment %s', (_, payment, sent) => expect(signedRequest(payment)).toEqual(sent))

// The example from WeChat's documentation.
const order = { mch_id: '10000100', device_info: '1000', body: 'test', nonce_str: 'ibuaiVcKdpRxkhJA' }
const key = '192006250b4c09247ec02edce69f6a2d'

it.each([
  [{ ...order, appid: 'wxd930ea5d5a258f4f' }],
  [{ ...order, appid: 'wxd930ea5d5a258f4f', attach: '' }], // empty values are not signed
])('signs %o', (values) => expect(signature(values, key)).toBe('9A0A8659F005D6984697E2CA0A9CF3B7'))
