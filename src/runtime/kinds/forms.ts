import type { Row } from '../../backend/records'
import type { Known } from '../../backend/tables'
import type { ActionInfo, ExecutorInfo, Expression, ListViewInfo, LoaderInfo } from '../metadata'
import { fieldsOf, screenOf, type Family, type FieldOf, type Generated, type WithColumns } from './family'

interface AddForm<Name extends string> extends Family<Name> {
  fields: readonly FieldOf<Name>[]
  /** What the button says, where it isn't "申请" for a process and "提交" for a record. */
  apply?: string
  lines?: AnyLines
  /** The read of a record that the form is about. It stands in `ctrl.mainModel`, apart from the fields. */
  main?: LoaderInfo
  /** Stands in place of the form when there is no such record. */
  noRecord?: string
}

type AnyForm = WithColumns<string> & AddForm<string>

/** A form that starts a process, and makes way for its progress. */
export function processAdd<Name extends string>(
  it: WithColumns<Name> & AddForm<NoInfer<Name>> & { process: string },
): Generated
export function processAdd(it: AnyForm & { process: string }): Generated {
  return addScreen(
    it,
    { queryMethod: 'startProc', procName: it.process },
    { label: it.apply ?? '申请', then: toProcDetail },
  )
}

export const toProcDetail: Expression<unknown, never> = ({ ctrl }) => {
  const { proc_instance_no, biz_no } = ctrl.procServ
  return ctrl.leaveFor('ProcDetailPage', { proc_instance_no, biz_no })
}

/** A form that adds a record, and closes once the server has it. */
export function plainAdd<Name extends string>(
  it: WithColumns<Name> & AddForm<NoInfer<Name>> & { completeTip?: string },
): Generated
export function plainAdd(it: AnyForm & { completeTip?: string }): Generated {
  return addScreen(
    it,
    { queryMethod: 'commonAdd' },
    { label: it.apply ?? '提交', completeTip: it.completeTip, then: 'close' },
  )
}

function addScreen(it: AnyForm, executor: Omit<ExecutorInfo, 'service'>, apply: ActionInfo): Generated {
  const { service, lines } = it
  const fieldInfos = fieldsOf(it.columns, it.fields, 'filters')
  return screenOf(it, {
    sections: lines ? ['fields', 'lines', 'buttons'] : ['fields', 'buttons'],
    group: 'filters',
    fieldInfos,
    lines,
    main: it.main && { queryMethod: 'selectOne', ...it.main },
    noRecord: it.noRecord,
    actionInfos: {
      apply: {
        place: 'button',
        permissionService: `${service}_add`,
        submitForm: true,
        executor: {
          service,
          valueList: fieldInfos.map(({ name }) => name),
          subexecutors: lines && [writeOf(lines)],
          ...executor,
        },
        ...apply,
      },
      ...(lines && lineActions(lines)),
    },
  })
}

/** Line items that a form gathers in `lines`, and sends within its own request. */
interface Lines<Name extends string> extends Pick<ListViewInfo<Name>, 'card' | 'caption' | 'noItems'> {
  service: string
  /** The columns of a line that are sent. */
  valueList: readonly Name[]
  /** Column of the lines, and the column that the server gives their parent: `{ parent_id: 'id' }`. */
  by: { [Column in Known<Name>]?: string }
  /** The screen on which a line is entered, and its parameters. */
  entry: string
  entryWith?: Expression<Row>
}

type AnyLines = WithColumns<string> & Lines<string>

export function lines<Name extends string>(it: WithColumns<Name> & Lines<NoInfer<Name>>): AnyLines
export function lines(it: AnyLines): AnyLines {
  return it
}

function writeOf({ service, valueList, by }: AnyLines): ExecutorInfo {
  return {
    service,
    queryMethod: 'commonAdd',
    itemsExpr: ({ ctrl }) => ctrl.lines ?? [],
    values: ({ item }) => Object.fromEntries(valueList.map((name) => [name, item[name]])),
    depend_keys: Object.entries(by).map(([add_col, key]) => ({ type: 'column', depend_key: key!, add_col })),
  }
}

function lineActions({ entry, entryWith }: AnyLines): Record<string, ActionInfo> {
  return {
    addchild: {
      label: '添加明细',
      place: 'button',
      look: 'outline',
      invocation: async ({ ctrl }) => {
        const line = await ctrl.app.stage.modal(entry, ctrl.evaluate(entryWith))
        if (line) ctrl.addLine(line)
      },
    },
    deleteDetailList: {
      label: '删除',
      place: 'row',
      look: 'danger',
      invocation: ({ ctrl, item }) => ctrl.removeLine(item),
    },
  }
}

type Entry<Name extends string> = Omit<AddForm<Name>, 'service' | 'apply' | 'lines' | 'main' | 'noRecord'>

/** A form that writes nothing, and hands its values back to whoever opened it as a modal. */
export function entry<Name extends string>(it: WithColumns<Name> & Entry<NoInfer<Name>>): Generated
export function entry(it: WithColumns<string> & Entry<string>): Generated {
  const fieldInfos = fieldsOf(it.columns, it.fields, 'filters')
  return screenOf(it, {
    sections: ['fields', 'buttons'],
    group: 'filters',
    fieldInfos,
    actionInfos: {
      return: {
        label: '完成',
        place: 'button',
        submitForm: true,
        invocation: ({ ctrl }) => ctrl.close(ctrl.valuesOf(fieldInfos.map(({ name }) => name))),
      },
      returna: { label: '返回', place: 'button', look: 'outline', invocation: ({ ctrl }) => ctrl.close() },
    },
  })
}
