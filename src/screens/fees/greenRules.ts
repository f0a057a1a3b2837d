// The differences between the schools' green channels, and their rules.
import type { SchoolTag } from '../../backend/deployment'
import { sumOf, twoDecimals } from '../../backend/money'
import { textOf } from '../../backend/records'
import { partsOf } from '../../ui/dates/dateText'
import type { GreenApplication } from '../../campus/welcome/tables'
import type { Charge } from './tables'

export interface Edition {
  /** The prefix of the names of this edition's screens. */
  screens: string
  rowTitle: string
  detailTitle: string
  /** The message for a missing attachment. */
  noAttachment: string
  /** A regular expression for the optional prefix of a parent's mobile number. */
  beforeMobile: string
  canChooseYear?: true
  /** Whether a charge is for accommodation. If undefined, the form shows neither charges nor the student number. */
  isAccommodation?: (fin_name: string) => boolean
  /** Returns the message if the amount or the date of an application is not allowed. */
  objection?: (application: GreenApplication) => string | undefined
}

export const noAttachment = '请至少上传一个附件!'

const usual = { rowTitle: '绿色通道申请', detailTitle: '绿色通道详情', noAttachment, beforeMobile: '' }

export const editions: Record<SchoolTag, Edition> = {
  dresk: {
    ...usual,
    screens: 'greenApplyDresk',
    rowTitle: '生源地贷款申请',
    canChooseYear: true,
    isAccommodation: (fin_name) => fin_name === '住宿费',
  },
  pelmo: {
    ...usual,
    screens: 'greenApplyPelmo',
    noAttachment: '请至少上传一张图片!',
    beforeMobile: '(\\d{3}-|\\d{3,8})?',
    isAccommodation: (fin_name) => fin_name.includes('住宿费'),
  },
  tavro: { ...usual, screens: 'greenApplyTavro', detailTitle: '绿色通道申请详情', objection: tavroLimit },
}

/** Returns the edit screen for an application that was sent back, and the detail screen for any other. */
export function screenFor({ screens }: Edition, { proc_state }: GreenApplication): string {
  return screens + (proc_state === '待提交' ? 'Update' : 'Detail')
}

/** The deadline follows the phone's year, not the application's school year. */
export function tavroLimit(
  { deferred_amount, repayment_time }: GreenApplication,
  now = new Date(),
): string | undefined {
  if (Number(deferred_amount) > 11000) return '只允许最高缓交金额（含贷款）11000，如有特殊情况当天现场处理'
  const year = now.getFullYear()
  const date = partsOf(repayment_time)
  const isLate = date && new Date(date[0], date[1] - 1, date[2]) > new Date(year, 11, 1)
  return isLate ? `缓缴截止时间为${year}年12月1日（最迟缓缴日期限制）` : undefined
}

/** Returns tuition and accommodation together, and tuition alone as the server sent it. */
export function fareTotals(charges: Charge[], { isAccommodation }: Pick<Edition, 'isAccommodation'>) {
  const isTuition = ({ fin_name }: Charge) => fin_name === '学费'
  const fares = charges.filter((row) => isTuition(row) || isAccommodation?.(textOf(row.fin_name)))
  return {
    shouldAmount: charges.length ? twoDecimals(sumOf(fares.map(({ charge_amount }) => charge_amount))) : 0,
    teachAmount: charges.findLast(isTuition)?.charge_amount ?? 0,
  }
}
