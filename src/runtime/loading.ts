import { eq, type Condition, type Query, type Row } from '../backend/records'
import type { BasePage } from './BasePage'
import type { ConditionInfo, Editor, ExecutorInfo, LoaderInfo } from './metadata'

export function isEnabled(ctrl: BasePage, { enableExpr }: LoaderInfo | ExecutorInfo): boolean {
  return !enableExpr || !!ctrl.evaluate(enableExpr)
}

/** The read that a loader stands for; nothing while it is not known which rows are meant. */
export function buildLoadQuery(ctrl: BasePage, loader: LoaderInfo, pageNo = 1, pages = 1): Query | undefined {
  const condition = buildConditions(ctrl, loader.conditionList)
  if (!condition) return undefined
  const isPaged = loader.queryMethod !== 'selectOne'
  return {
    serviceName: `${loader.service}_select`,
    queryMethod: loader.queryMethod,
    colNames: ['*'],
    condition,
    proc_data_type: ctrl.evaluate(loader.procDataTypeExpr),
    page: isPaged ? { pageNo, rownumber: pages * (loader.pageSize ?? 10) } : undefined,
    sourceType: loader.sourceType,
    order: loader.orders,
    modle: loader.modle,
  }
}

/** Reads what belongs to a row, such as the lines of an order, into its `subCh`. */
export async function readChildren(
  ctrl: BasePage,
  { service, key }: NonNullable<LoaderInfo['children']>,
  row: Row,
): Promise<void> {
  if (!row[key]) return
  const answer = await ctrl.api.select({
    serviceName: `${service}_select`,
    queryMethod: 'select',
    colNames: ['*'],
    condition: [eq(key, row[key])],
    page: { pageNo: 1, rownumber: 10 },
  })
  if (answer?.data?.length) row.subCh = answer.data
}

/** Nothing when a condition is missing without which the request would mean other rows. */
export function buildConditions(ctrl: BasePage, infos: ConditionInfo[] = []): Condition[] | undefined {
  const conditions: Condition[] = []
  for (const info of infos) {
    const condition = typeof info === 'function' ? ctrl.evaluate(info) : fromField(ctrl, info)
    const { colName, ruleType, value } = condition ?? {}
    const isComplete = !!value || ruleType === 'isnull' || ruleType === 'notnull'
    if (typeof info === 'function' && !isComplete) return undefined
    // The first condition on a column wins.
    if (isComplete && !conditions.some((other) => other.colName === colName)) conditions.push(condition!)
  }
  return conditions
}

function fromField(
  ctrl: BasePage,
  info: Exclude<ConditionInfo, (...names: never[]) => unknown>,
): Condition | undefined {
  const { colName, ruleType, is4FinderFilter } = info
  const field = ctrl.fieldMap[colName]
  if (is4FinderFilter || !field) return undefined
  const value = scalarValueUI2Service(field.value, field.info.editor)
  return { colName, ruleType, value: value && ruleType === 'between' ? wholeDay(String(value)) : value }
}

function wholeDay(time: string): [first: string, last: string] {
  const day = time.slice(0, 10)
  return [`${day} 00:00:00`, `${day} 23:59:59`]
}

/** Dates leave the screen as the servers write them: "2019-05-10 09:30:00" or "2019-05-10". */
export function scalarValueUI2Service(value: unknown, editor: Editor): unknown {
  if (typeof value !== 'string') return value
  if (editor === 'datetime') return value.replace('T', ' ').slice(0, 19)
  if (editor === 'date') return value.slice(0, 10)
  return value
}
