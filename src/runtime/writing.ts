import { fold } from '../backend/api'
import { outcomeText, says, type Query, type Response, type Row } from '../backend/records'
import type { BasePage } from './BasePage'
import { buildConditions, isEnabled, scalarValueUI2Service } from './loading'
import type { ExecutorInfo } from './metadata'

/** Sends a change and tells the user how it went. Gives no answer when nothing was sent, or none came. */
export async function runExecutor(
  ctrl: BasePage,
  executor: ExecutorInfo,
  completeTip?: string,
): Promise<Response | undefined> {
  const query = buildMutateQuery(ctrl, executor)
  if (!query) return undefined
  const isStart = executor.queryMethod === 'startProc'
  const answer = await (isStart ? start(ctrl, query, executor.procName) : write(ctrl, query, completeTip))
  if (answer) ctrl.evaluate(executor.callbackJs, { resp: answer })
  return answer
}

function start(ctrl: BasePage, query: Query, procName?: string): Promise<Response | undefined> {
  const { proc_instance_no, biz_no } = ctrl.navParams.data
  const resubmission = proc_instance_no ? { proc_instance_no, biz_no } : undefined
  return ctrl.procServ.runProcAdd(query, resubmission, procName)
}

async function write(ctrl: BasePage, query: Query, completeTip?: string): Promise<Response | undefined> {
  const answer = await ctrl.api.post(query)
  // It may have arrived all the same.
  if (!answer) ctrl.api.presentToast('没有收到答复，请先查看是否已经提交')
  else if (completeTip || says(answer, 'FAILURE')) ctrl.api.presentToast(outcomeText(answer, completeTip))
  return answer
}

/** The change that an executor stands for; nothing when it must not be sent. */
function buildMutateQuery(ctrl: BasePage, executor: ExecutorInfo): Query | undefined {
  if (!isEnabled(ctrl, executor)) return undefined
  const { service, queryMethod, infoType, depend_keys } = executor
  const condition = buildConditions(ctrl, executor.conditionList)
  if (!condition) return undefined
  if (/update|delete/i.test(queryMethod) && !condition.length && !executor.permitConditionLess) {
    void ctrl.app.stage.alert({ title: '提示', message: '禁止无条件修改操作！', buttons: ['确定'] })
    return undefined
  }

  const items = executor.itemsExpr ? ctrl.evaluate(executor.itemsExpr) : [undefined]
  const rows = (items ?? [])
    .map((item) => rowOf(ctrl, executor, item))
    .filter((row) => Object.keys(row).length)
  const children = buildAll(ctrl, executor.subexecutors)
  if (children.length) {
    if (!rows[0]) return undefined
    rows[0].child_data_list = children
  }
  const siblings = buildAll(ctrl, executor.siblingExecutors)
  return {
    serviceName: service,
    interfaceName: queryMethod,
    queryMethod,
    condition: infoType ? undefined : condition,
    data: queryMethod === 'startProc' ? (rows[0] ?? {}) : rows,
    depend_keys,
    info_type: infoType,
    service_data: siblings.length ? siblings : undefined,
  }
}

/** Requests that ride along; nobody but us puts their kind into the server's word. */
function buildAll(ctrl: BasePage, executors: ExecutorInfo[] = []): Query[] {
  return executors.flatMap((executor) => {
    const query = buildMutateQuery(ctrl, executor)
    return query ? [{ ...query, interfaceName: fold(executor.queryMethod) }] : []
  })
}

function rowOf(ctrl: BasePage, { valueList = [], values }: ExecutorInfo, item: Row | undefined): Row {
  const row: Row = {}
  for (const name of valueList) {
    const field = ctrl.fieldMap[name]
    if (field?.value !== undefined) row[name] = scalarValueUI2Service(field.value, field.info.editor)
  }
  return { ...row, ...ctrl.evaluate(values, item && { item }) }
}
