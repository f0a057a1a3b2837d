// Groups a meter's records: consumption by month, payments by room. All functions get all rows read so far, in the
// server's order, so that a group can continue on the next page. Readings and uses are sorted newest first.
import { fenOf, sumOf } from '../../backend/money'
import { textOf } from '../../backend/records'
import type { Entry } from './tables'

interface Group {
  itemList: Entry[]
  /** The next page may add rows to the group, so its sums are not final. */
  isOpen: boolean
}

export interface MeterMonthGroup extends Group {
  /** `year` and `month` are NaN for rows without a readable time. */
  year: number
  month: number
  use_total_amount: number
  use_total_acount: number
}

export interface MeterRoomGroup extends Group {
  building_name: unknown
  layer_no: unknown
  dormitory_name: unknown
  total_amonut: number
}

/** Groups the records of hot water, which have one row per use. */
export function monthsOfUses(rows: Entry[], isComplete = true): MeterMonthGroup[] {
  return runsOf(rows, monthOf, isComplete).map(({ run: uses, isOpen }) => ({
    ...monthOf(uses[0]),
    use_total_amount: sumOf(uses.map(({ use_amount }) => use_amount)),
    use_total_acount: sumOf(uses.map(({ use_money }) => use_money)),
    itemList: newestFirst(uses),
    isOpen,
  }))
}

/** Groups the records of electricity or cold water, which have one row per meter reading. */
export function monthsOfReadings(
  rows: Entry[],
  column: 'active_degree' | 'use_total_amount',
  isComplete = true,
): MeterMonthGroup[] {
  const uses = usesOf(rows, column)
  const lines = rows.map((row, index) => ({ ...row, daily_consumption: uses[index]! }))
  const months = runsOf(lines, monthOf, isComplete).map(({ run: readings, isOpen }) => {
    const use_total_amount = sumOf(readings.map((line) => line.daily_consumption))
    const price = readings.find((line) => line.price)?.price // the latest
    return {
      ...monthOf(readings[0]),
      use_total_amount,
      use_total_acount: fenOf(use_total_amount * Number(price)) / 100,
      // The oldest reading is left out until the one before it is read: its use is the difference of the two.
      itemList: newestFirst(isOpen ? readings.slice(0, -1) : readings),
      isOpen,
    }
  })
  return months.filter(({ itemList }) => itemList.length)
}

/**
 * Returns the use for each reading: the difference to the previous reading of the same meter. A user who moves gets
 * another meter. The use is 0 for the first reading, for a lost one (its value is 0), and after a counter was replaced
 * and starts from 0 again.
 */
function usesOf(rows: Entry[], column: 'active_degree' | 'use_total_amount'): number[] {
  const before = new Map<unknown, number>()
  const uses = rows.toReversed().map(({ meter_no, [column]: reading }) => {
    const value = Number(reading) || 0
    const use = value && Math.max(value - (before.get(meter_no) ?? Infinity), 0)
    if (value) before.set(meter_no, value)
    return use
  })
  return uses.reverse()
}

export function roomsOf(rows: Entry[], isComplete = true): MeterRoomGroup[] {
  const roomOf = ({ building_name, layer_no, dormitory_name }: Entry) => ({
    building_name,
    layer_no,
    dormitory_name,
  })
  return runsOf(rows, roomOf, isComplete).map(({ run: recharges, isOpen }) => ({
    ...roomOf(recharges[0]),
    total_amonut: sumOf(recharges.map((row) => row.recharge_amonut)),
    itemList: newestFirst(recharges),
    isOpen,
  }))
}

/** Groups consecutive rows with the same key. If a key appears again after another one, a new group starts. */
function runsOf(rows: Entry[], keyOf: (row: Entry) => object, isComplete: boolean) {
  const runs: [Entry, ...Entry[]][] = []
  const key = (row: Entry) => JSON.stringify(keyOf(row))
  for (const row of rows) {
    const run = runs.at(-1)
    if (run && key(run[0]) === key(row)) run.push(row)
    else runs.push([row])
  }
  return runs.map((run) => ({ run, isOpen: !isComplete && run === runs.at(-1) }))
}

function monthOf(row: Entry) {
  const time = readTimeOf(row)
  return { year: time.getFullYear(), month: time.getMonth() + 1 }
}

function readTimeOf({ read_time }: Entry): Date {
  const text = textOf(read_time)
  // A date without a time would be parsed as UTC, and Safari can't parse a space between date and time.
  return new Date(text.length === 10 ? `${text}T00:00` : text.replace(' ', 'T'))
}

const newestFirst = (rows: Entry[]) =>
  [...rows].sort((one, other) => +readTimeOf(other) - +readTimeOf(one) || 0)
