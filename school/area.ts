// The tables and services of one area. Every file in `areas/` default-exports a function that returns them, so
// that each school gets its own rows, dated relative to today.
import type { Query, Row } from './query'
import type { School } from './school'

export { menu, sample } from './menu'
export { picture, portrait } from './pictures'
export { Refusal, valueOf } from './query'

export interface Area {
  /**
   * Rows by service name, without "_select". Several areas may add rows to one table. A function is a view: it
   * computes its rows from other tables at each read.
   */
  tables?: Record<string, Row[] | Table | View>
  /**
   * Approval processes by name: `'proc-oa-business-trip': { title: '出差申请' }`. The service of that name
   * stores the applications. Seed rows get their history from `create_user` and `proc_state`, which is "完成",
   * "拒绝", "待提交" or the name of a step; without one they wait at the first step. A "草稿" has no process.
   */
  processes?: Record<string, Process>
  /** Custom handlers by service name, without "_select". Returning undefined falls through to the table. */
  services?: Record<string, (ask: Ask) => Row | undefined>
  /** Addresses outside the request protocol, such as "/qvsys/wx/unifiedorder". */
  paths?: Record<string, (ask: Ask) => Row>
  /** Whether a user may call a service, such as "srv_oa_repair_srv_repair_apply_add". All users may call the others. */
  rights?: Record<string, (user: Row) => boolean>
  /** Services (without "_select") that can be read without a login. */
  anonymous?: string[]
}

/** A table. `readers.ts` and `writers.ts` say who may read and write it. */
export interface Table {
  rows: Row[]
  /** Which rows "selectByUser" returns; by default those that the user has created. */
  mine?: (row: Row, user: Row, school: School) => boolean
  /** Columns that only some users may read, such as identity numbers. For all others they are empty. */
  secret?: Record<string, (row: Row, user: Row) => boolean>
  /** Filters for the tabs of a list, by `proc_data_type`. They take precedence over those for processes. */
  tabs?: Record<string, (row: Row, user: Row, school: School, query: Query) => boolean>
  /** For scores: the column with what was bought. A new score of the same purchase replaces the earlier one. */
  scoreOf?: string
  /** Columns that store a user number and are read as the user's name. */
  people?: string[]
  /**
   * Throws a `Refusal` if the user may not add this row. Unlike `add`, it does not run for applications, for parts of another
   * row, or for rows that the school itself adds.
   */
  check?: (row: Row, ask: Ask) => void
  /** Runs before an insert: fill in server-generated columns, or throw a `Refusal`. */
  add?: (row: Row, ask: Ask, nesting: Nesting) => void
  /** Runs before an update: complete the changes, or throw a `Refusal`. */
  update?: (row: Row, changes: Row, ask: Ask) => void
  /** An internal table: no request can read or write it. */
  hidden?: boolean
}

/** What surrounds an addition. */
export interface Nesting {
  /** The requests inside it that add its parts, such as the goods of an order. Only these count for its amount. */
  children: Query[]
  /** The row that encloses it. */
  parent?: { table: string; row: Row; isNew: boolean }
}

export type View = (ask: Ask) => Row[]

export interface Process {
  title: string
  /** Step names by number. By default, step 1 is "部门审核" and step 2 is "领导审批". */
  steps?: Record<number, string>
  /** "不通过" at the first step sends the application back, for approval screens that offer no "返回开始". */
  isReturnedAtFirst?: boolean
  /** The user number of the approver, if it isn't the school's usual one. */
  approver?: string
  /** The user number of the deputy, who decides the approver's own applications, if it isn't the school's usual one. */
  deputy?: string
  /** The column that holds an application's subject. */
  about?: string
  /** Why an application in the seed rows was returned or refused, by its `proc_state`. */
  reasons?: Partial<Record<string, string>>
  /** Runs before a step is passed: throw a `Refusal` if the approver has left out something that is needed. */
  onPass?: (instance: Row, ask: Ask) => void
  /** Runs when an application has passed its last step. */
  onFinished?: (application: Row, school: School) => void
  /** Runs when an application is refused, not just returned. */
  onRefused?: (application: Row, school: School) => void
}

/** One request, as services and views see it. */
export interface Ask {
  query: Query
  /** The row that a write sends; the first one if there are several. */
  data: Row
  /** The account row of the caller; empty without a session. */
  user: Row
  url: URL
  school: School
  /** Reads and sets the cookies of this server. Tests that send no HTTP requests have none. */
  cookie?: (name: string) => string | undefined
  setCookie?: (name: string, value: string) => void
  /** The process that the request starts, continues or decides. Such a request may write the application. */
  instance?: Row
}

/** Returns the school's time. Its clock is two minutes slow, to reveal code that uses the phone's time instead. */
export const clock = () => new Date(Date.now() - 2 * 60 * 1000)

/** Returns a date relative to today, or a date and time: `day(-2)`, `day(1, '09:30')`. */
export function day(offset: number, time?: string): string {
  const date = clock()
  date.setDate(date.getDate() + offset)
  const text = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(twoDigits).join('-')
  return time ? `${text} ${time.padEnd(8, ':00')}` : text
}

/** Returns the enrolment year of the youngest students and classes, apart from the new students of this year. */
export const lastEnrolment = () => Number(day(0).slice(0, 4)) - 1

export function now(): string {
  const time = clock()
  return day(0, [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':'))
}

function twoDigits(number: number): string {
  return String(number).padStart(2, '0')
}

/** Returns a display number: `numbered('BT', 7)` is "BT0007". */
export function numbered(letters: string, id: unknown): string {
  return letters + String(id).padStart(4, '0')
}

/** Returns rows for the table `srv_sys_dictionary`: `options('payway', { 1: '微信', 2: '现金' })`. */
export function options(type: string, texts: Record<string, string>): Row[] {
  return Object.entries(texts).map(([value, dic_item_ch]) => ({ type, parent: 'root', value, dic_item_ch }))
}

/** Returns several people as the value of one column: `userList(['T1002', '李四'])`. */
export function userList(...people: [user_number: string, name: string][]): string {
  return JSON.stringify({ data: people.map(([keyvalue, text]) => ({ keyvalue, text, type: 'user' })) })
}

/** Returns a view that is an alias of another table. */
export function sameAs(name: string): View {
  return ({ school }) => school.store.rows(name)
}
