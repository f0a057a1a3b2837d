// What an area of campus life brings to the school. Every file in `areas/` exports one as its default:
// a function, so that each school gets rows of its own, dated from today.
import type { Query, Row } from './query'
import type { School } from './school'

export { menu } from './menu'
export { picture, portrait } from './pictures'
export { Refusal, valueOf } from './query'

export interface Area {
  /**
   * Rows by service name, without "_select". Several areas may add rows to one table.
   * A function instead of rows reckons them at each read, out of other tables.
   */
  tables?: Record<string, Row[] | Table | View>
  /**
   * Applications that somebody decides, by process name: `'proc-oa-business-trip': { title: '出差申请' }`.
   * The service of that name keeps them. First rows get their history from `create_user` and `proc_state`,
   * which is "完成", "拒绝", "待提交" or the name of a step; without one they wait at the first step.
   */
  processes?: Record<string, Process>
  /** Services that do more than keep rows, without "_select". One that gives nothing leaves it to its table. */
  services?: Record<string, (ask: Ask) => Row | undefined>
  /** Addresses outside the request protocol, such as "/qvsys/wx/unifiedorder". */
  paths?: Record<string, (ask: Ask) => Row>
  /** Who may call a service, such as "srv_oa_repair_srv_repair_apply_add". Unnamed ones are open to all. */
  rights?: Record<string, (user: Row) => boolean>
  /** Services (without "_select") that can be read before anybody has signed in. */
  anonymous?: string[]
}

export interface Table {
  rows: Row[]
  /** Which rows "selectByUser" answers; by default those that the user has created. */
  mine?: (row: Row, user: Row, school: School) => boolean
  /** Columns that keep a user's number and are answered with his name. */
  people?: string[]
  /** Before a row is kept: fill in what the server makes itself, or throw a `Refusal`. */
  add?: (row: Row, ask: Ask) => void
  /** Before a row is changed, likewise. */
  update?: (row: Row, changes: Row, ask: Ask) => void
  /** Kept by the school for itself: no service reads or writes it. */
  hidden?: boolean
}

export type View = (ask: Ask) => Row[]

export interface Process {
  title: string
  /** The names of the steps by number, where the app asks for certain ones. */
  steps?: Record<number, string>
  /** The column that tells what an application is about. */
  about?: string
}

/** One request, as services and views see it. */
export interface Ask {
  query: Query
  /** The row that a write brings; the first, when it brings several. */
  data: Row
  /** The account row of who asks; empty on anonymous addresses. */
  user: Row
  url: URL
  school: School
}

/** A date near today, or with an hour a date and time: `day(-2)`, `day(1, '09:30')`. */
export function day(offset: number, time?: string): string {
  const date = new Date()
  date.setDate(date.getDate() + offset)
  const text = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(twoDigits).join('-')
  return time ? `${text} ${time.padEnd(8, ':00')}` : text
}

export function now(): string {
  const time = new Date()
  return day(0, [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':'))
}

function twoDigits(number: number): string {
  return String(number).padStart(2, '0')
}

/** How people call a row: `numbered('BT', 7)` is "BT0007". */
export function numbered(letters: string, id: unknown): string {
  return letters + String(id).padStart(4, '0')
}

/** Dictionary rows: `options('payway', { 1: '微信', 2: '现金' })`, for the table `srv_sys_dictionary`. */
export function options(type: string, texts: Record<string, string>): Row[] {
  return Object.entries(texts).map(([value, dic_item_ch]) => ({ type, parent: 'root', value, dic_item_ch }))
}

/** The same rows under a second name. */
export function sameAs(name: string): View {
  return ({ school }) => school.store.rows(name)
}
