// The texts for the groups of a meter's records.
import { twoDecimals as dealDigital } from '../../backend/money'
import { textOf } from '../../backend/records'
import { monthsOfReadings, monthsOfUses, roomsOf, type MeterMonthGroup } from './groups'
import type { Entry } from './tables'

/** Rows of one text, or of two side by side. */
type Texts = string[][]

export type RecordSheet = { heading: Texts; lines: Texts[] }

/** Formats the rows read so far. The last group has sums only when it is complete. */
export type SheetsOf = (rows: Entry[], isComplete: boolean) => RecordSheet[]

export const hotWaterSheets: SheetsOf = (rows, isComplete) =>
  monthsOfUses(rows, isComplete).map((group) => ({
    heading: group.isOpen
      ? [[monthName(group)]]
      : [
          [monthName(group), `金额:${dealDigital(group.use_total_acount)}元`],
          [`合计次数:${group.itemList.length}次`, `用量:${dealDigital(group.use_total_amount)}升`],
        ],
    lines: group.itemList.map((use) => [
      [`日期:${textOf(use.create_time)}`],
      [`用量:${dealDigital(use.use_amount)}升`, `热水售价:${dealDigital(use.unit_price)}元/升`],
      [`金额:${dealDigital(use.use_money)}元`, `余额:${dealDigital(use.balance)}元`],
    ]),
  }))

export const electricitySheets = readingSheets({
  column: 'active_degree',
  unit: '度',
  valueLabel: '电表读数',
  priceLabel: '电费售价',
  left: (row) => `${dealDigital(row.balance)}元`,
})

export const coldWaterSheets = readingSheets({
  column: 'use_total_amount',
  unit: '吨',
  valueLabel: '计量值',
  priceLabel: '冷水售价',
  left: (row) => `${dealDigital(row.amount)}吨`,
})

export const rechargeSheets = (rows: Entry[], isComplete: boolean, building: string): RecordSheet[] =>
  roomsOf(rows, isComplete).map((room) => ({
    heading: [
      [
        `${textOf(room.building_name)}${building}${textOf(room.layer_no)}层${textOf(room.dormitory_name)}号`,
        ...(room.isOpen ? [] : [`合计缴费:${dealDigital(room.total_amonut)}`]),
      ],
    ],
    lines: room.itemList.map((recharge) => [
      [`缴费时间:${textOf(recharge.create_time)}`],
      [`缴费金额:${dealDigital(recharge.recharge_amonut)}元`, `缴费人:${textOf(recharge.user_number)}`],
    ]),
  }))

interface Readings {
  column: 'active_degree' | 'use_total_amount'
  unit: string
  valueLabel: string
  priceLabel: string
  left: (row: Entry) => string
}

function readingSheets({ column, unit, valueLabel, priceLabel, left }: Readings): SheetsOf {
  return (rows, isComplete) =>
    monthsOfReadings(rows, column, isComplete).map((group) => ({
      heading: group.isOpen
        ? [[monthName(group)]]
        : [
            [monthName(group), `消费金额:${dealDigital(group.use_total_acount)}元`],
            [`用量:${dealDigital(group.use_total_amount)}${unit}`],
          ],
      lines: group.itemList.map((row) => [
        [`日期:${textOf(row.create_time)}`, `${valueLabel}:${dealDigital(row[column])}${unit}`],
        [
          `用量:${dealDigital(row.daily_consumption)}${unit}`,
          `${priceLabel}:${dealDigital(row.price)}元/${unit}`,
        ],
        [`消费金额:${dealDigital(row.daily_consumption! * Number(row.price))}元`, `余额:${left(row)}`],
      ]),
    }))
}

const monthName = ({ year, month }: MeterMonthGroup) => (year ? `${year}年${month}月` : '')
