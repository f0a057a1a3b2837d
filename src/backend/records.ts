import type { ColumnOf, RowOf, Service, Value, Written } from './tables'

// The request and response records of the protocol. Keys are spelt as the servers spell them.

/**
 * A record of any kind, such as a row whose table is only known at run time, the data of a request, or the parameters of
 * a screen. `RowOf` and `Cells` are the types of rows whose columns are known.
 */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- it may also hold lists, other screens and functions
export type Row = Record<string, any>

/** `Found` is a row of the answer. */
export interface Query<Found extends Row = Row> {
  /** Never set: it tells the compiler what `Found` is. */
  found?: Found
  serviceName?: string
  queryMethod: string
  interfaceName?: string
  colNames?: string[]
  condition?: Condition[]
  /** Used instead of `condition` by one request: removing a like in the life circle. */
  conditions?: Row[]
  page?: PagingInfo | null
  order?: QueryOrder[]
  orders?: QueryOrder[]
  group?: QueryGroup[]
  relation_condition?: RelationCondition
  data?: Row | Row[]
  depend_keys?: DependKey[]
  depend_condition_keys?: DependConditionKey[]
  service_data?: Query[]
  info_type?: string
  proc_data_type?: string
  sourceType?: string
  notCache?: boolean
  proc_name?: Value
  proc_instance_no?: Value
  action_type?: string
  biz_data?: Row
  isHistory?: string
  type?: string
  /** Which server answers; the main one when absent. Not sent. */
  modle?: 'pay' | 'third' | 'o2o'
  /** With `modle` "o2o": the path on the mall server. Not sent. */
  url?: string
}

export interface QueryOfOne<Found extends Row = Row> extends Query<Found> {
  queryMethod: 'selectOne'
}

export type RuleType = 'eq' | 'ne' | 'like' | '[like]' | 'in' | 'between' | 'isnull' | 'notnull'

export interface Condition<Name extends string = string> {
  colName: Name
  ruleType: RuleType
  value?: unknown
}

/** Returns false for the two rules that work without a value. */
export const needsValue = ({ ruleType }: Condition) => ruleType !== 'isnull' && ruleType !== 'notnull'
/** Returns false if the condition needs a value and has none. An optional condition is then left out of the read. */
export const hasValue = (condition: Condition) => !needsValue(condition) || !isEmpty(condition.value)

export interface PagingInfo {
  pageNo: number
  rownumber: number
}

export interface QueryOrder<Name extends string = string> {
  colName: Name
  orderType?: 'asc' | 'desc' | 'DESC'
}

export interface QueryGroup<Name extends string = string> {
  colName: Name
  type: 'by' | 'sum'
}

export interface RelationCondition<Name extends string = string> {
  relation?: 'OR' | 'AND'
  data: (Condition<Name> | RelationCondition<Name>)[]
}

/** Links child rows to their parent: the server copies the parent's `depend_key` column into `add_col`. */
export interface DependKey {
  type: 'column'
  depend_key: string
  add_col: string
}

export interface DependConditionKey extends DependKey {
  ruleType: 'eq'
}

export interface Response<Found extends Row = Row> {
  state?: 'SUCCESS' | 'FAILURE'
  resultMessage?: string
  /** This is the answer to an earlier write, because the new one was a duplicate. The user has already been told. */
  isTold?: boolean
  resultCode?: string | number
  message?: string
  data?: Found[]
  page?: PagingInfo & { total: number }
  condition?: Condition[]
  ids?: { id: string | number }[]
  proc_instance_no?: string
  biz_no?: string
  approval?: string
  approvalType?: Row[]
  current_step?: number
  is_finsh?: number
  otherInfo?: { dev_token?: string } | ''
  qvssocookieid?: string
}

/** Returns a column as text. Any column can be null, missing or a number; a template string would print "null". */
export const textOf = (value: unknown): string => String(value ?? '')
/** Compares numbers, codes or keys, which servers send as numbers or as texts. Two missing values are equal. */
export const isSameText = (one: unknown, other: unknown): boolean => textOf(one) === textOf(other)
export const isEmpty = (value: unknown): boolean => textOf(value) === ''
/** Also true for the text "null", which some servers send for a missing value. Zero is a value. */
export const isUnset = (value: unknown): boolean => ['', 'null', 'undefined', 'NaN'].includes(textOf(value))

const rule =
  (ruleType: RuleType) =>
  <const Name extends string>(colName: Name, value: unknown): Condition<Name> => ({
    colName,
    ruleType,
    value,
  })

export const eq = rule('eq')
export const ne = rule('ne')
/** The column holds the value somewhere in its text. */
export const contains = rule('[like]')
/** The value is a list joined by ",". */
export const oneOf = rule('in')

const order =
  (orderType: 'asc' | 'desc') =>
  <const Name extends string>(colName: Name): QueryOrder<Name> => ({ colName, orderType })

export const asc = order('asc')
export const desc = order('desc')

export type ConditionOf<Of extends Service> = Condition<ColumnOf<Of>>

/** The options of a read besides its conditions. */
export interface MoreOfRead<Of extends Service> extends Omit<Partial<Query>, 'found'> {
  colNames?: (ColumnOf<Of> | '*')[]
  order?: QueryOrder<ColumnOf<Of>>[]
  group?: QueryGroup<ColumnOf<Of>>[]
  relation_condition?: RelationCondition<ColumnOf<Of>>
}

/**
 * Returns a read of all columns. `service` comes without "_select"; `more` holds page, order or another query method.
 */
export function reading<Of extends Service>(
  service: Of,
  condition?: ConditionOf<Of>[],
  more?: MoreOfRead<Of>,
): Query<RowOf<Of>> {
  return { serviceName: `${service}_select`, queryMethod: 'select', colNames: ['*'], condition, ...more }
}

/** Returns a read of one record, for which `api.post` resolves to the row itself. */
export function readingOne<Of extends Service>(
  service: Of,
  condition: ConditionOf<Of>[],
  more?: MoreOfRead<Of>,
): QueryOfOne<RowOf<Of>> {
  return { ...reading(service, condition, more), queryMethod: 'selectOne' }
}

export function adding<Of extends Service, Data extends Row>(
  serviceName: Of,
  data: Written<Of, Data>[],
): Query {
  return { serviceName, queryMethod: 'commonAdd', interfaceName: 'add', data }
}

export function changing<Of extends Service, Data extends Row>(
  serviceName: Of,
  condition: ConditionOf<Of>[],
  columns: Written<Of, Data>,
): Query {
  return { serviceName, queryMethod: 'commonUpdate', interfaceName: 'update', condition, data: [columns] }
}

export function deleting<Of extends Service>(serviceName: Of, condition: ConditionOf<Of>[]): Query {
  return { serviceName, queryMethod: 'commonDelete', interfaceName: 'delete', condition }
}

/** Removes the `queryMethod`, which a request inside another one must not have. */
export function nested({ queryMethod: _, ...query }: Query): Omit<Query, 'queryMethod'> {
  return query
}

/** Checks both `state` and `resultCode`: services differ in which of them holds the outcome. */
export const says = (
  answer: Pick<Response, 'state' | 'resultCode'> | undefined,
  outcome: 'SUCCESS' | 'FAILURE',
) => [answer?.state, answer?.resultCode].includes(outcome)

/** Returns false if a read got no response, or a refusal without rows. An empty result is not a failure. */
export const isAnswered = <Answer extends Pick<Response, 'state' | 'resultCode' | 'data'>>(
  answer: Answer | undefined,
): answer is Answer => !!answer && (!!answer.data?.length || !says(answer, 'FAILURE'))

/** Reads all pages with `ask`, one after another, and returns their rows together. Undefined if one of them fails. */
export async function allPages<Found extends Row>(
  ask: (pageNo: number) => Promise<Response<Found> | undefined>,
): Promise<(Response<Found> & { data: Found[] }) | undefined> {
  const data: Found[] = []
  for (let pageNo = 1; ; pageNo++) {
    const answer = await ask(pageNo)
    if (!isAnswered(answer)) return undefined
    data.push(...(answer.data ?? []))
    // A service without paging sends no total.
    if (!answer.data?.length || data.length >= (answer.page?.total ?? 0)) return { ...answer, data }
  }
}

/** Returns the toast text after a write; empty after a success without a message. */
export function outcomeText(answer: Response | undefined): string {
  return answer?.resultMessage || (says(answer, 'FAILURE') ? '操作失败' : '')
}
