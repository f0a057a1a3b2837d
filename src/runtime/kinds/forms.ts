import type { Row } from '../../backend/records'
import type { Known } from '../../backend/tables'
import type { ActionInfo, ExecutorInfo, Expression, ListViewInfo, LoaderInfo } from '../metadata'
import { fieldsOf, screenOf, type Family, type FieldOf, type Generated, type WithColumns } from './family'

interface AddForm<Name extends string> extends Family<Name> {
  fields: readonly FieldOf<Name>[]
  /** The label of the submit button; by default "申请" for a process and "提交" for a record. */
  apply?: string
  lines?: AnyLines
  /** The read of a record that the form refers to. The record is in `ctrl.mainModel`, not in the fields. */
  main?: LoaderInfo
  /** The text that replaces the form if there is no such record. */
  noRecord?: string
}

type AnyForm = WithColumns<string> & AddForm<string>

/** Declares a form that starts a process, and is then replaced by a screen with the progress of that process. */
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

/** Declares a form that adds a record, and closes once the server has stored it. */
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

/** Line items that a form collects in `lines`, and sends in its own request. */
interface Lines<Name extends string> extends Pick<ListViewInfo<Name>, 'card' | 'caption' | 'noItems'> {
  service: string
  /** The columns of a line that are sent. */
  valueList: readonly Name[]
  /** The foreign key. The server copies the parent's column into the lines' column: `{ parent_id: 'id' }`. */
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

/** Declares a form that writes nothing. It opens as a modal, and returns its values to the screen below. */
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
