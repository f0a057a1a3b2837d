import { md5 } from 'js-md5'
import type { WechatPaymentOptions } from '@capgo/capacitor-wechat'
import type { WxPayParams } from '../device'

/** Returns a payment as the WeChat app takes it: with the time in seconds, and signed with the school's key. */
export function signedRequest(payment: WxPayParams): WechatPaymentOptions {
  const request = {
    partnerId: String(payment.partnerid),
    prepayId: String(payment.prepayid),
    nonceStr: String(payment.noncestr),
    timeStamp: String(Math.floor(Number(payment.timestamp) / 1000)),
    package: 'Sign=WXPay',
  }
  const signed = {
    appid: payment.appId,
    noncestr: request.nonceStr,
    package: request.package,
    partnerid: request.partnerId,
    prepayid: request.prepayId,
    timestamp: request.timeStamp,
  }
  return { ...request, sign: signature(signed, payment.payKey) }
}

/** Returns WeChat's signature of a request: a hash of all values that are not empty, sorted by name. */
export function signature(values: Record<string, string>, key: string): string {
  const parts = Object.keys(values)
    .filter((name) => values[name])
    .sort()
    .map((name) => `${name}=${values[name]}`)
  return md5(`${parts.join('&')}&key=${key}`).toUpperCase()
}
