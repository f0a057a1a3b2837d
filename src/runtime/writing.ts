import { fold } from '../backend/api'
import { markOf } from '../backend/attempts'
import { textOf, type Query, type Row } from '../backend/records'
import { withoutKey, write, type Outcome } from '../backend/writes'
import { buildConditions } from './conditions'
import type { DeclaredScreen, ExecutorInfo } from './metadata'

/** The row that an action is about. */
export interface Occasion {
  item: Row
}

/** Thrown for a change without a condition, or with one that has no value: it could change every row. */
class WithoutKey extends Error {}

export function isEnabled(ctrl: DeclaredScreen, { enableExpr }: ExecutorInfo, occasion: Occasion): boolean {
  return !enableExpr || !!ctrl.evaluate(enableExpr, occasion)
}

/** Sends the write of an executor and tells the user the outcome. Sends nothing if a part of it can't be built. */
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
  const keepsAnswer = () => ctrl.isOver
  const entered = markOf(query, timesOfOpening(ctrl))
  if (queryMethod === 'startProc') {
    const application = { entered, comparable: comparableIn(ctrl, query), keepsAnswer }
    const answer = await ctrl.procServ.runProcAdd(
      query,
      application,
      procName,
      resubmissionOf(ctrl, executor),
    )
    return { isStored: !!answer, answer }
  }
  const addition = { kind: `${query.serviceName} ${textOf(occasion.item.id)}` }
  const once = ctrl.evaluate(executor.once, occasion) ?? (/add/i.test(queryMethod) && addition)
  return write(ctrl.app, query, {
    successBy,
    completeTip,
    failureTip,
    once: once && { entered, ...once },
    keepsAnswer,
  })
}

/**
 * Returns the fields that still hold the time at which the form was opened. Duplicate detection ignores them, because
 * they differ when the user fills in the same form again.
 */
function timesOfOpening({ fields }: DeclaredScreen): string[] {
  const untouched = fields.filter(({ value, firstValue }) => !!value && value === firstValue)
  return untouched.filter(({ info }) => info.needDefault).map(({ info }) => info.name)
}

/**
 * Returns the values that can be compared with stored rows. Picked records are left out: a stored row may hold the
 * name of the record where the request holds its key.
 */
function comparableIn(ctrl: DeclaredScreen, { data }: Query): Row {
  const picked = ctrl.fields.filter(({ info }) => ['finder', 'user_list'].includes(info.editor))
  const others = [...picked.map(({ info }) => info.name), ...timesOfOpening(ctrl)]
  return Object.fromEntries(
    Object.entries([data ?? {}].flat()[0] ?? {}).filter(([name]) => !others.includes(name)),
  )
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
    .map((item) => rowOf(ctrl, executor, { item }))
    .filter((row) => Object.keys(row).length)
  const children = buildNested(ctrl, executor.subexecutors, occasion)
  if (children.length) rows[0] = { ...rows[0], child_data_list: children }
  return {
    serviceName: service,
    interfaceName: queryMethod,
    queryMethod,
    condition: infoType ? undefined : condition,
    data: queryMethod === 'startProc' ? (rows[0] ?? {}) : rows,
    depend_keys,
    info_type: infoType,
    ...executor.request,
  }
}

/** Builds the nested requests that have items. They don't go through `Api.post`, so `interfaceName` is folded here. */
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
