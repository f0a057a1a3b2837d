// A meter's records in groups: consumption by month, recharges by room. Both take all rows read so far, in the
// server's order, so that a group goes on across pages.
import { fenOf, sumOf } from '../../backend/money'
import { textOf, type Row } from '../../backend/records'

export interface MeterMonthGroup {
  /** Both NaN for rows without a readable time. */
  year: number
  month: number
  use_total_amount: number
  use_total_acount: number
  itemList: Row[]
}

export interface MeterRoomGroup {
  building_name: unknown
  layer_no: unknown
  dormitory_name: unknown
  total_amonut: number
  itemList: Row[]
}

/** Hot water has a row for each use. */
export function monthsOfUses(rows: Row[]): MeterMonthGroup[] {
  return runsOf(rows, monthOf).map((uses) => {
    const [first, ...later] = uses
    return {
      ...monthOf(first),
      use_total_amount: uses.reduce((litres, { use_amount }) => litres + numberOf(use_amount), 0),
      use_total_acount: sumOf([first.use_amount * first.unit_price, ...later.map((use) => use.use_money)]),
      itemList: newestFirst(uses),
    }
  })
}

/** Electricity and cold water have a row for each reading. Their values are summed: a server may send increments. */
export function monthsOfReadings(rows: Row[], column: string): MeterMonthGroup[] {
  return runsOf(rows, monthOf).map((readings) => {
    const values = readings.map((row) => numberOf(row[column]))
    const use_total_amount = sumOf(values)
    const priced = readings.length > 1 ? use_total_amount : values[0]!
    const lines = readings.map((row, index) => ({
      ...row,
      daily_consumption: values[index]! - (values[index - 1] ?? 0),
    }))
    return {
      ...monthOf(readings[0]),
      use_total_amount,
      use_total_acount: fenOf(priced * readings.at(-1)!.price) / 100,
      itemList: newestFirst(lines),
    }
  })
}

export function roomsOf(rows: Row[]): MeterRoomGroup[] {
  const roomOf = ({ building_name, layer_no, dormitory_name }: Row) => ({
    building_name,
    layer_no,
    dormitory_name,
  })
  return runsOf(rows, roomOf).map((recharges) => ({
    ...roomOf(recharges[0]),
    total_amonut: sumOf(recharges.map((row) => row.recharge_amonut)),
    itemList: newestFirst(recharges),
  }))
}

/** Only neighbours are grouped: a month that comes back after another one opens a second group. */
function runsOf(rows: Row[], keyOf: (row: Row) => object): [Row, ...Row[]][] {
  const runs: [Row, ...Row[]][] = []
  const key = (row: Row) => JSON.stringify(keyOf(row))
  for (const row of rows) {
    const run = runs.at(-1)
    if (run && key(run[0]) === key(row)) run.push(row)
    else runs.push([row])
  }
  return runs
}

function monthOf(row: Row) {
  const time = readTimeOf(row)
  return { year: time.getFullYear(), month: time.getMonth() + 1 }
}

function readTimeOf({ read_time }: Row): Date {
  const text = textOf(read_time)
  // A date without a time would be taken as UTC, and Safari can't read a blank between the two.
  return new Date(text.length === 10 ? `${text}T00:00` : text.replace(' ', 'T'))
}

const newestFirst = (rows: Row[]) =>
  [...rows].sort((one, other) => +readTimeOf(other) - +readTimeOf(one) || 0)

const numberOf = (value: unknown) => Number(value) || 0
