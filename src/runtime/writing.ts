import { fold } from '../backend/api'
import { markOf } from '../backend/attempts'
import { textOf, type Query, type Response, type Row } from '../backend/records'
import type { Application } from '../backend/workflow'
import { withoutKey, write, type Outcome } from '../backend/writes'
import { buildConditions } from './conditions'
import type { DeclaredScreen, Editor, ExecutorInfo } from './metadata'

/** The row that an action is about, and the answers of the writes that went before in its chain. */
export interface Occasion {
  item: Row
  answers: Response[]
  /** What an earlier try has sent, while nobody knows whether that has arrived. */
  unclear?: Application
}

/** A change whose key is missing, or that has no condition at all, could touch every row. */
class WithoutKey extends Error {}

export function isEnabled(ctrl: DeclaredScreen, { enableExpr }: ExecutorInfo, occasion: Occasion): boolean {
  return !enableExpr || !!ctrl.evaluate(enableExpr, occasion)
}

/** Sends an executor's change and tells the user how it went. It is built whole or not sent. */
export async function runExecutor(
  ctrl: DeclaredScreen,
  executor: ExecutorInfo,
  occasion: Occasion,
  completeTip?: string,
): Promise<Outcome> {
  let query: Query
  try {
    query = buildMutateQuery(ctrl, executor, occasion)
  } catch (error) {
    if (!(error instanceof WithoutKey)) throw error
    void ctrl.app.stage.alert({ title: '提示', message: withoutKey, buttons: ['确定'] })
    return { isStored: false }
  }
  const { queryMethod, procName, successBy, failureTip } = executor
  const application = {
    ...contentOf(ctrl, query, occasion.unclear),
    ...ctrl.evaluate(executor.once, occasion),
  }
  let outcome: Outcome
  if (queryMethod === 'startProc') {
    const resubmission = resubmissionOf(ctrl, executor)
    const answer = await ctrl.procServ.runProcAdd(query, application, procName, resubmission)
    outcome = { isStored: !!answer, answer }
  } else {
    const once = countsTwice(executor) ? application : undefined
    outcome = await write(ctrl.app, query, { successBy, completeTip, failureTip, once })
  }
  if (outcome.isStored) ctrl.answersSeen = ctrl.app.attempts.answered
  const isUnclear = !outcome.isStored && (await ctrl.app.attempts.earlier(application.what))
  occasion.unclear = isUnclear ? application : undefined
  return outcome
}

/** Changes and deletes can be sent again, unless the declaration has to know what became of them. */
const countsTwice = ({ queryMethod, isRepeatable, once }: ExecutorInfo) =>
  !!once || (/add/i.test(queryMethod) && !isRepeatable)

/**
 * What a person would call the same, were it sent again. Who corrects a text after a lost answer still means the
 * same, who chooses a picture again gets another number for it, and a time wheel opens on the minute.
 */
function contentOf(
  ctrl: DeclaredScreen,
  { serviceName, condition, data }: Query,
  unclear?: Application,
): Application {
  const editors = [
    ...ctrl.fields.map(({ info }) => [info.name, info.editor]),
    ...Object.entries(ctrl.definition.lines?.columns ?? {}).map(([name, { editor }]) => [name, editor]),
  ] as [string, Editor][]
  const named = (wanted: Editor[]) =>
    editors.filter(([, editor]) => wanted.includes(editor)).map(([name]) => name)
  const files = named(['filelist', 'finderimg'])
  const times = named(['datetime'])
  const meant = (name: string, value: unknown) => {
    if (files.includes(name)) return undefined
    return times.includes(name) ? textOf(value).slice(0, 'YYYY-MM-DD'.length) : value
  }
  const [row = {}] = [data ?? {}].flat()
  const typed = Object.entries(row).filter(
    ([name]) => ![...files, ...named(['finder', 'user_list'])].includes(name),
  )
  return {
    what: unclear?.what ?? `${serviceName} ${markOf([condition, data], meant)}`,
    typed: Object.fromEntries(typed),
    typedBefore: unclear?.typed,
    since: ctrl.list ? undefined : ctrl.answersSeen, // a list stays open over many writes
  }
}

function resubmissionOf({ procServ }: DeclaredScreen, { isResubmission }: ExecutorInfo) {
  const { proc_instance_no, biz_no } = procServ
  return isResubmission && proc_instance_no ? { proc_instance_no, biz_no: biz_no || undefined } : undefined
}

function buildMutateQuery(ctrl: DeclaredScreen, executor: ExecutorInfo, occasion: Occasion): Query {
  const { service, queryMethod, infoType, depend_keys, itemsExpr } = executor
  const condition = buildConditions(ctrl, executor.conditionList, occasion.item)
  const needsCondition = /update|delete/i.test(queryMethod) && !executor.permitConditionLess
  if (!condition || (needsCondition && !condition.length)) throw new WithoutKey()

  const rows = (itemsExpr ? ctrl.evaluate(itemsExpr, occasion)! : [occasion.item])
    .map((item) => rowOf(ctrl, executor, { ...occasion, item }))
    .filter((row) => Object.keys(row).length)
  const children = buildNested(ctrl, executor.subexecutors, occasion)
  if (children.length) rows[0] = { ...rows[0], child_data_list: children }
  const siblings = buildNested(ctrl, executor.siblingExecutors, occasion)
  return {
    serviceName: service,
    interfaceName: queryMethod,
    queryMethod,
    condition: infoType ? undefined : condition,
    data: queryMethod === 'startProc' ? (rows[0] ?? {}) : rows,
    depend_keys,
    info_type: infoType,
    service_data: siblings.length ? siblings : undefined,
    ...executor.request,
  }
}

/** Nested requests skip Api.post, so their interfaceName is folded here. One without items is left out. */
function buildNested(ctrl: DeclaredScreen, executors: ExecutorInfo[] = [], occasion: Occasion): Query[] {
  return executors
    .filter((executor) => isEnabled(ctrl, executor, occasion))
    .filter(({ itemsExpr }) => !itemsExpr || ctrl.evaluate(itemsExpr, occasion)!.length)
    .map((executor) => ({
      ...buildMutateQuery(ctrl, executor, occasion),
      interfaceName: fold(executor.queryMethod),
    }))
}

function rowOf(ctrl: DeclaredScreen, { valueList = [], values }: ExecutorInfo, occasion: Occasion): Row {
  const row = { ...ctrl.valuesOf(valueList), ...ctrl.evaluate(values, occasion) }
  return Object.fromEntries(Object.entries(row).filter(([, value]) => value !== undefined))
}
