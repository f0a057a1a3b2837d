// Evaluates a read on a table: conditions, order, paging and columns.

export type Row = Record<string, unknown>

export interface Condition {
  colName: string
  ruleType?: string
  value?: unknown
}

interface Relation {
  relation?: string
  data?: (Condition | Relation)[]
}

export interface Query {
  serviceName?: string
  queryMethod?: string
  interfaceName?: string
  colNames?: string[]
  condition?: Condition[]
  conditions?: Row[]
  relation_condition?: Relation
  page?: { pageNo: number; rownumber: number } | null
  order?: { colName: string; orderType?: string }[]
  orders?: { colName: string; orderType?: string }[]
  group?: { colName: string; type: string }[]
  data?: Row | Row[]
  depend_keys?: { depend_key: string; add_col: string }[]
  depend_condition_keys?: { depend_key: string; add_col: string; ruleType?: string }[]
  service_data?: Query[]
  proc_data_type?: string
  [key: string]: unknown
}

/** Thrown by a handler to answer with a failure and this message. */
export class Refusal extends Error {}

export function page(rows: Row[], query: Query): { data: Row[]; page: Row } {
  const found = query.group?.length ? grouped(rows, query.group) : rows
  const ordered = sorted(found, query.order ?? query.orders ?? [])
  const { pageNo, rownumber } = query.page ?? { pageNo: 1, rownumber: ordered.length }
  const data = ordered.slice((pageNo - 1) * rownumber, pageNo * rownumber)
  return {
    data: data.map((row) => columnsOf(row, query)),
    page: { pageNo, rownumber, total: ordered.length },
  }
}

export function matches(row: Row, query: Query): boolean {
  return (
    (query.condition ?? []).every((condition) => holds(row, condition)) &&
    (!query.conditions?.length || query.conditions.some((one) => isLike(row, one))) &&
    (!query.relation_condition || holds(row, query.relation_condition))
  )
}

/** Returns whether a write has a condition. Without one, it would change the whole table. */
export function isAimed(query: Query): boolean {
  const aims = (condition: Condition) =>
    !isEmpty(condition.value) || ['isnull', 'notnull'].includes(condition.ruleType ?? '')
  return (
    (query.condition ?? []).some(aims) ||
    (query.conditions ?? []).some((one) => Object.values(one).some((value) => !isEmpty(value)))
  )
}

/** Returns the value of the request's condition on a column. */
export function valueOf(query: Query, colName: string): unknown {
  return query.condition?.find((condition) => condition.colName === colName)?.value
}

function holds(row: Row, node: Condition | Relation): boolean {
  if ('colName' in node) {
    const { colName, ruleType = 'eq', value } = node
    const rule = rules[ruleType]
    if (!rule) throw new Refusal(`不支持的条件：${ruleType}`)
    return rule(row[colName], value)
  }
  const parts = node.data ?? []
  if (node.relation?.toUpperCase() !== 'OR') return parts.every((part) => holds(row, part))
  return parts.length === 0 || parts.some((part) => holds(row, part))
}

const rules: Record<string, (cell: unknown, value: unknown) => boolean> = {
  eq: isSame,
  ne: (cell, value) => !isSame(cell, value), // also true for an empty cell: a notice without a read state is unread
  like: contains,
  '[like]': contains,
  in: (cell, value) => valuesOf(value).some((one) => isSame(cell, one)),
  between: (cell, value) => isWithin(cell, ...(valuesOf(value) as [unknown, unknown])),
  isnull: isEmpty,
  notnull: (cell) => !isEmpty(cell),
}

function isEmpty(value: unknown): boolean {
  return value === undefined || value === null || value === ''
}

// Compares loosely: screens send numbers as numbers or as strings.
function isSame(cell: unknown, value: unknown): boolean {
  return cell != null && value != null && String(cell) === String(value)
}

function isLike(row: Row, example: Row): boolean {
  return Object.entries(example).every(([column, value]) => isSame(row[column], value))
}

function contains(cell: unknown, value: unknown): boolean {
  return String(cell ?? '')
    .toLowerCase()
    .includes(String(value ?? '').toLowerCase())
}

function valuesOf(value: unknown): unknown[] {
  if (Array.isArray(value)) return value
  return String(value ?? '')
    .split(',')
    .map((one) => one.trim())
    .filter(Boolean)
}

function isWithin(cell: unknown, low: unknown, high: unknown): boolean {
  if ([cell, low, high].some(isEmpty)) return false
  const [number, least, most] = [Number(cell), Number(low), Number(high)]
  if (![number, least, most].some(Number.isNaN)) return number >= least && number <= most
  // An upper bound without a time includes that whole day.
  const [time, first, last] = [digitsOf(cell), digitsOf(low), digitsOf(high)]
  return time >= first && time.slice(0, last.length) <= last
}

/** Returns a date as digits, for comparison: "2019-3-1" becomes "20190301", and "2019-03-01T08:30" "201903010830". */
function digitsOf(date: unknown): string {
  return String(date)
    .replace(/-(\d)\b/g, '-0$1')
    .replace(/[-T :]/g, '')
}

function sorted(rows: Row[], keys: { colName: string; orderType?: string }[]): Row[] {
  if (!keys.length) return rows
  return rows.toSorted((a, b) => {
    for (const { colName, orderType } of keys) {
      const order = compare(a[colName], b[colName])
      if (order) return orderType?.toLowerCase() === 'desc' ? -order : order
    }
    return 0
  })
}

function compare(a: unknown, b: unknown): number {
  if (isEmpty(a) || isEmpty(b)) return Number(isEmpty(b)) - Number(isEmpty(a))
  const difference = Number(a) - Number(b)
  if (!Number.isNaN(difference)) return difference
  return String(a) < String(b) ? -1 : Number(String(a) > String(b))
}

function grouped(rows: Row[], group: { colName: string; type: string }[]): Row[] {
  const columns = (type: string) => group.filter((one) => one.type === type).map(({ colName }) => colName)
  const [by, sum] = [columns('by'), columns('sum')]
  const groups = new Map<string, Row>()
  for (const row of rows) {
    const key = JSON.stringify(by.map((column) => row[column]))
    const total = groups.get(key) ?? Object.fromEntries(by.map((column) => [column, row[column]]))
    for (const column of sum) total[column] = cents(Number(total[column] ?? 0) + Number(row[column] ?? 0))
    groups.set(key, total)
  }
  return [...groups.values()]
}

// Rounds to cents, so that 0.1 + 0.2 is 0.3.
function cents(sum: number): number {
  return Math.round(sum * 100) / 100
}

function columnsOf(row: Row, { colNames }: Query): Row {
  if (!colNames?.length || colNames.includes('*')) return row
  return Object.fromEntries(colNames.map((column) => [column, row[column] ?? null]))
}
