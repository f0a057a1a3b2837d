import { allPages, eq, reading, says, type Query, type Response, type Row } from '../backend/records'
import { anyTable } from '../backend/tables'
import { buildConditions } from './conditions'
import { Fact } from '../backend/Fact'
import type { ChildrenInfo, ConditionInfo, DeclaredScreen, LoaderInfo } from './metadata'
import { reportSlip } from './slips'

interface Wanted {
  pageNo?: number
  /** How many pages are read at once. */
  pages?: number
  item?: Row
  /**
   * Shows the reason of a refusal, because the panel only says that loading has failed. Without lookups and child rows,
   * a screen still works, so a refusal of those is not shown.
   */
  tells?: boolean
}

/**
 * Sends the read of a loader. Resolves to undefined after a refusal or without an answer. If the loader is disabled
 * or a mandatory condition has no value, it sends nothing and resolves to an answer without rows.
 */
export async function loadData(
  ctrl: DeclaredScreen,
  loader: LoaderInfo,
  wanted: Wanted = {},
): Promise<Response | undefined> {
  let query: Query | undefined
  try {
    query = buildLoadQuery(ctrl, loader, wanted)
    // The missing value may come from the user's own row, which may still be loading.
    if (!query) {
      if (!(await ctrl.ownRows.areKnown())) return undefined
      query = buildLoadQuery(ctrl, loader, wanted)
    }
  } catch (error) {
    return void reportSlip(error)
  }
  if (!query) return { data: [] }
  const answer = await ctrl.api.select(query)
  if (!says(answer, 'FAILURE')) return answer
  if (wanted.tells && !ctrl.isOver) ctrl.api.mention(answer?.resultMessage)
  return undefined
}

/** Builds the request of a loader. Returns undefined if it must not be sent. */
export function buildLoadQuery(
  ctrl: DeclaredScreen,
  loader: LoaderInfo,
  { pageNo = 1, pages = 1, item }: Wanted = {},
): Query | undefined {
  const { service, queryMethod = 'select', pageSize = 10, enableExpr } = loader
  if (enableExpr && !ctrl.evaluate(enableExpr, { item })) return undefined
  const condition = buildConditions(ctrl, loader.conditionList, item)
  if (!condition) return undefined
  return reading(anyTable(service), condition, {
    queryMethod,
    proc_data_type: ctrl.evaluate(loader.procDataTypeExpr),
    page: pageSize && queryMethod !== 'selectOne' ? { pageNo, rownumber: pages * pageSize } : undefined,
    sourceType: loader.sourceType,
    order: loader.orders,
    group: loader.group,
    modle: loader.modle,
    ...ctrl.evaluate(loader.query, { item }),
  })
}

/** Reads the child rows of each row and stores them in that row. */
export async function loadChildren(ctrl: DeclaredScreen, info: ChildrenInfo, rows: Row[]): Promise<void> {
  const { by = {}, where = [], into = 'subCh', children, then, ...read } = info
  const keys = Object.entries(by).map(
    ([colName, column]): ConditionInfo =>
      ({ item }) =>
        eq(colName, item[column]),
  )
  const loader: LoaderInfo = { ...read, conditionList: [...keys, ...where] }

  let awaited = rows.length
  const facts = rows.map((row) => {
    const request = JSON.stringify([loader.service, into, buildConditions(ctrl, loader.conditionList, row)])
    const latest = ctrl.children.latest.get(request)
    row[into] ??= latest ?? []
    const fact = Fact.of(
      async () => {
        const load = (pageNo: number) => loadData(ctrl, loader, { pageNo, item: row })
        // Reads all pages unless the loader sets a page size: an order with only some of its lines would be wrong.
        const answer = await (loader.pageSize === undefined ? allPages(load) : load(1))
        if (answer && children) await loadChildren(ctrl, children, answer.data ?? [])
        return answer
      },
      {
        onAnswer: (answer) => {
          if (answer) ctrl.children.latest.set(request, (row[into] = answer.data ?? []))
          if (--awaited <= 0) ctrl.evaluate(then)
        },
      },
    )
    // The old rows stay until the new read is answered. If there were none, that stays too: otherwise the row would change
    // its height each time that the list is read again.
    if (latest || row[into].length) fact.set(row[into])
    return ctrl.children.keep(row, into, fact)
  })
  await Promise.all(facts.map((fact) => fact.refresh()))
}
