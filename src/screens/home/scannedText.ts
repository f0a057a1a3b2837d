import type { Row } from '../../backend/records'
import type { ParamsOf } from '../../backend/stage'
import { isStudent } from '../../backend/users'

/** What a scanned text asks the home tab to do. */
export type Errand =
  | { act: 'open'; screen: string; params: Row }
  | { act: 'pay'; merchant_code: string; amount: string }
  | { act: 'payOrder'; orderId: string }
  | { act: 'collectMeal'; order_no: string }
  | { act: 'say'; text: string }

const say = (text: string): Errand => ({ act: 'say', text })
const open = <Name extends string>(screen: Name, params: ParamsOf<Name>): Errand => ({
  act: 'open',
  screen,
  params,
})

/**
 * Campus codes are key=value pairs joined by "&"; the first value is the kind. Parcel and welcome codes are
 * recognised by their prefix. Any other text is ignored.
 */
export function errandOf(text: string, user: { user_id?: string; user_type?: string }): Errand | undefined {
  const pairs = text.split('&').map((pair) => pair.split('='))
  const [[, kind] = [], [, value] = [], [lastKey, last] = []] = pairs

  if (text.startsWith('biz=new_enrol')) {
    if (!value) return say('参数非法,请重试!')
    return open('ReportCode', { step_tch_id: value, user_id: user.user_id })
  }
  if (text.startsWith('PC')) return open('waybillBasicDetail', { parcel_code: text })

  switch (kind) {
    case '01':
      return open('PayPaymentPage', Object.fromEntries(pairs))
    case '03':
      if (pairs.length !== 3 || !value || !last) return say('非法二维码,请谨慎操作!')
      if (lastKey !== 'm') return { act: 'payOrder', orderId: last }
      if (!isAmount(last)) return say('非法二维码,请谨慎操作!')
      return { act: 'pay', merchant_code: value, amount: last }
    case '10':
      if (pairs[1]?.length !== 2 || !value) return say('参数非法,请重试!')
      return { act: 'collectMeal', order_no: value }
    case '20':
      return open('IcBindingPage', Object.fromEntries(pairs))
    case '30':
      if (isStudent(user)) return say('您没有权限操作当前二维码!')
      return value ? open('ReportCode', { user_id: value }) : say('参数非法,请重试!')
  }
}

/** Yuan, with at most two decimals. */
function isAmount(text: string): boolean {
  return /^\d+(\.\d\d?)?$/.test(text) && Number(text) > 0
}
