// A meter's records in groups: consumption by month, recharges by room. Both take all rows read so far, in the
// server's order, so that a group goes on across pages. Readings and uses come newest first.
import { fenOf, sumOf } from '../../backend/money'
import { textOf } from '../../backend/records'
import type { Entry } from './tables'

interface Group {
  itemList: Entry[]
  /** Further pages may add to it, so nothing can be said of it as a whole. */
  isOpen: boolean
}

export interface MeterMonthGroup extends Group {
  /** Both NaN for rows without a readable time. */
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

/** Hot water has a row for each use. */
export function monthsOfUses(rows: Entry[], isComplete = true): MeterMonthGroup[] {
  return runsOf(rows, monthOf, isComplete).map(({ run: uses, isOpen }) => ({
    ...monthOf(uses[0]),
    use_total_amount: sumOf(uses.map(({ use_amount }) => use_amount)),
    use_total_acount: sumOf(uses.map(({ use_money }) => use_money)),
    itemList: newestFirst(uses),
    isOpen,
  }))
}

/** Electricity and cold water have a row for each reading of their counter. */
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
      use_total_acount: fenOf(use_total_amount * price) / 100,
      // What was used up to the oldest reading is known once the one before it has been read.
      itemList: newestFirst(isOpen ? readings.slice(0, -1) : readings),
      isOpen,
    }
  })
  return months.filter(({ itemList }) => itemList.length)
}

/**
 * What was used up to each reading, the newest first: the difference to the one before it of the same meter, as who moves
 * to another room gets another one. Nothing up to the first, up to one that was lost and so reads 0, and up to the first
 * of a new counter, which begins anew.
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

/** Only neighbours are grouped: a month that comes back after another one opens a second group. */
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
  // A date without a time would be taken as UTC, and Safari can't read a blank between the two.
  return new Date(text.length === 10 ? `${text}T00:00` : text.replace(' ', 'T'))
}

const newestFirst = (rows: Entry[]) =>
  [...rows].sort((one, other) => +readTimeOf(other) - +readTimeOf(one) || 0)
