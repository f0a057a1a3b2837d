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
  return runsOf(rows, monthOf, isComplete).map(({ run: uses, isOpen }) => {
    const first = uses.at(-1)!
    const later = uses.slice(0, -1)
    return {
      ...monthOf(first),
      use_total_amount: uses.reduce((litres, { use_amount }) => litres + numberOf(use_amount), 0),
      use_total_acount: sumOf([first.use_amount * first.unit_price, ...later.map((use) => use.use_money)]),
      itemList: newestFirst(uses),
      isOpen,
    }
  })
}

/** Electricity and cold water have a row for each reading. Their values are summed: a server may send increments. */
export function monthsOfReadings(
  rows: Entry[],
  column: 'active_degree' | 'use_total_amount',
  isComplete = true,
): MeterMonthGroup[] {
  const valueOf = (row?: Entry) => numberOf(row?.[column])
  const lines = rows.map((row, index) => ({
    ...row,
    daily_consumption: valueOf(row) - valueOf(rows[index + 1]),
  }))
  const months = runsOf(lines, monthOf, isComplete).map(({ run: readings, isOpen }) => {
    const values = readings.map(valueOf)
    const use_total_amount = sumOf(values)
    const priced = readings.length > 1 ? use_total_amount : values[0]!
    return {
      ...monthOf(readings[0]),
      use_total_amount,
      use_total_acount: fenOf(priced * readings[0].price) / 100,
      // What was used up to the oldest reading is known once the one before it has been read.
      itemList: newestFirst(isOpen ? readings.slice(0, -1) : readings),
      isOpen,
    }
  })
  return months.filter(({ itemList }) => itemList.length)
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

const numberOf = (value: unknown) => Number(value) || 0
