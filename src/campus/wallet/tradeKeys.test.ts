import { expect, it } from 'vitest'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import { getCacheKey } from './tradeKeys'

it('gives each key once, and fetches more when all are spent', async () => {
  const { app, sent, kept } = fakeTill({
    school: { srv_pay_qrcode_trade_key: tradeKeys('21', '22') },
    stored: { pay_trade_keyList: JSON.stringify(tradeKeys('11', '12', '112')), pay_endkey: '112,' },
  })
  const asked = Array.from({ length: 4 }, () => getCacheKey(app, soundAccount)) // all at once
  expect(await Promise.all(asked)).toEqual(['11', '12', '21', '22'])
  expect(sent).toHaveLength(1)
  expect(kept.pay_endkey).toBe('21,22,')
})

it.each([
  [undefined, '获取支付密钥异常,请重置密钥,或联系管理员！'],
  [{ state: 'FAILURE', resultMessage: '系统维护中' }, '获取支付密钥异常,请稍后再试,或联系管理员！'],
  [{ state: 'SUCCESS' }, '没有查询到密钥,请重试或联系管理员！'],
  [{ state: 'SUCCESS', data: [] }, '没有支付密钥,请稍候再试！'],
])('tells the user why there is no key if the server answers %o', async (answer, text) => {
  const { app, toasts } = fakeTill({ school: answer && { srv_pay_qrcode_trade_key: answer } })
  expect(await getCacheKey(app, soundAccount)).toBeUndefined()
  expect(toasts).toEqual([text])
})

it.each(['{', '{"data":{}}', '{"data":[null,{"key_no":null}]}'])(
  'fetches new keys if the stored ones are unreadable: %s',
  async (pay_trade_keyList) => {
    const school = { srv_pay_qrcode_trade_key: tradeKeys('21') }
    const { app } = fakeTill({ school, stored: { pay_trade_keyList } })
    expect(await getCacheKey(app, soundAccount)).toBe('21')
  },
)

it('does not request keys for an account without a signature', async () => {
  const { app, sent, toasts } = fakeTill({})
  expect(await getCacheKey(app, {})).toBeUndefined()
  expect([sent, toasts]).toEqual([[], ['您的账户没有签名信息,请联系管理员！']])
})
