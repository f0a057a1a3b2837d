// One-time trade keys: the server issues ten at a time, and each is valid for one payment.
import { queue } from '../../backend/queue'
import { changing, eq, textOf, type Row } from '../../backend/records'
import type { Stored } from '../../backend/stored'
import type { PayAccount } from './account'
import type { Till } from './till'

/**
 * Returns the next unspent key, and fetches new ones when none is left. If that fails, shows a toast if `isWanted`, and
 * resolves to undefined.
 */
export function getCacheKey(
  app: Till,
  account: PayAccount,
  isWanted = () => true,
): Promise<string | undefined> {
  return inTurn(async () => {
    const kept = await getNativeSignKey(app.stored)
    if (kept || !(await fetchKeys(app, account, isWanted))) return kept
    return getNativeSignKey(app.stored)
  })
}

/** Replaces the stored keys with new ones. */
export function loadUserPayAccmiyao(app: Till, account: PayAccount): Promise<boolean> {
  return inTurn(() => fetchKeys(app, account))
}

/** So that two concurrent callers never get the same key. */
const inTurn = queue()

async function getNativeSignKey(stored: Stored): Promise<string | undefined> {
  const spent = (await stored.get('pay_endkey')) ?? ''
  const key = (await keptKeys(stored)).find((key_no) => !`,${spent}`.includes(`,${key_no},`))
  // Marked as spent before use: an interrupted payment wastes a key, but never reuses it.
  if (key) await stored.set('pay_endkey', `${spent}${key},`)
  return key
}

async function keptKeys(stored: Stored): Promise<string[]> {
  try {
    const rows: (Row | null)[] = JSON.parse((await stored.get('pay_trade_keyList')) || '{}').data ?? []
    return rows.map((row) => textOf(row?.key_no)).filter(Boolean)
  } catch {
    return [] // corrupt keys are fetched again
  }
}

async function fetchKeys(
  { api, device, stored }: Till,
  { signature }: PayAccount,
  isWanted = () => true,
): Promise<boolean> {
  const fail = (reason: string) => {
    if (isWanted()) api.presentToast(reason)
    return false
  }
  if (!signature) return fail('您的账户没有签名信息,请联系管理员！')

  const valid = [
    eq('terminal_no', await device.shell.deviceId()),
    eq('account_code', signature),
    eq('state', '有效'),
  ]
  const answer = await api.post({
    ...changing('srv_pay_qrcode_trade_key', valid, {}),
    queryMethod: 'update',
    colNames: ['*'],
    page: { pageNo: 1, rownumber: 10 },
    data: undefined,
  })
  if (!answer) return fail('获取支付密钥异常,请重置密钥,或联系管理员！')
  if (answer.state !== 'SUCCESS') return fail('获取支付密钥异常,请稍后再试,或联系管理员！')
  if (!answer.data) return fail(answer.resultMessage || '没有查询到密钥,请重试或联系管理员！')
  if (!answer.data.length) return fail('没有支付密钥,请稍候再试！')

  // The order matters: if the app is killed in between, the old keys must not look unspent.
  await stored.set('pay_trade_keyList', JSON.stringify({ data: answer.data }))
  await stored.set('pay_endkey', '')
  return true
}
