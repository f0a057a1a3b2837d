import { eq, type Row } from '../../backend/records'
import { unlessGivenUp } from '../../backend/stage'
import type { ProcServ } from '../../backend/workflow'
import { noAnswerToRead } from '../../backend/writes'
import type { Known } from '../../backend/tables'
import type {
  ActionInfo,
  ConditionInfo,
  Definition,
  ExecutorInfo,
  Expression,
  FieldInfo,
  LoaderInfo,
  Scope,
  Soon,
} from '../metadata'
import ReturnedNotice from '../view/ReturnedNotice.vue'
import {
  fieldsOf,
  screenOf,
  withoutRules,
  type Family,
  type FieldOf,
  type Generated,
  type WithColumns,
} from './family'
import { listOf, type Rows } from './lists'
import { isReturnedTo } from './returned'

/** A screen about one record, optionally with a list of its parts. */
interface RecordScreen<Name extends string> extends Family<Name> {
  fields: readonly FieldOf<Name>[]
  /**
   * The column that identifies the record. Its value is the navigation parameter of that name. By default it is
   * `proc_instance_no` for an application, or `id` if that is missing. For other records it is `id`, because their
   * `proc_instance_no` may be that of the application that they belong to.
   */
  key?: Known<Name>
  /** Replaces `key`, for a record that is identified by other conditions. */
  where?: ConditionInfo<Name>[]
  /** Overrides other parts of the default read, such as `children`. */
  main?: Partial<LoaderInfo<Name>>
  parts?: Parts<string, Known<Name>> & WithColumns<string>
  /** The text that replaces the screen if there is no record. */
  noRecord?: string
}

interface Parts<Name extends string, Parent extends string> extends Rows<Name> {
  /** Column of these rows, and the record's column that it must equal. With it, the rows are read after the record. */
  by?: Record<string, Parent>
}

/** Declares the list below a record. */
export function parts<Name extends string, const Parent extends string = never>(
  it: WithColumns<Name> & Parts<NoInfer<Name>, Parent>,
): WithColumns<string> & Parts<string, NoInfer<Parent>>
export function parts(it: WithColumns<string> & Parts<string, string>) {
  return it
}

/** Declares a read-only screen about one record. */
export function plainDetail<Name extends string>(
  it: WithColumns<Name> & RecordScreen<NoInfer<Name>>,
): Generated
export function plainDetail(it: WithColumns<string> & RecordScreen<string>): Generated {
  return detailScreen({ key: 'id', ...it }, {})
}

interface ProcessDetail<Name extends string> extends RecordScreen<Name> {
  /** The parameters of the approval screen, besides the process number. */
  approval?: Expression<Row, Name>
  approvalPage?: string | Expression<Soon<string>, Name>
  /** The form for correcting a returned application. Without it, a notice tells the applicant to use a PC. */
  update?: string | Expression<Soon<string>, Name>
}

/** Declares a read-only screen about one application, with links to its approval and its progress. */
export function processDetail<Name extends string>(
  it: WithColumns<Name> & ProcessDetail<NoInfer<Name>>,
): Generated
export function processDetail(it: WithColumns<string> & ProcessDetail<string>): Generated {
  const { approval, approvalPage = 'ApprovalPage', update } = it
  const approveLink: ActionInfo = {
    label: '前往审批',
    place: 'button',
    disableExpr: ({ ctrl: { procServ } }) => !procServ.isRightUnclear && !mayDecide(procServ),
    check: lackOfRight,
    link: {
      url: approvalPage,
      paramsMap: (scope) => ({
        proc_instance_no: scope.params.proc_instance_no,
        ...approval?.(scope),
      }),
    },
  }
  const editLink = update && {
    label: '编辑',
    place: 'button' as const,
    hidden: ({ record, user }: Scope) => !isReturnedTo(user, record),
    link: { url: update, paramsMap: ({ record }: Scope) => record },
  }
  const returned = update ? it : { slots: { above: ReturnedNotice }, ...it }
  return detailScreen(returned, { approveLink, procInfoLink, ...(editLink && { editLink }) })
}

function detailScreen(
  it: WithColumns<string> & RecordScreen<string>,
  actionInfos: Record<string, ActionInfo>,
): Generated {
  return recordScreen(it, {
    fieldInfos: fieldsOf(it.columns, it.fields, 'fields', (column) => ({
      ...withoutRules(column),
      isReadonly: true,
    })),
    refreshWhenViewEnter: true,
    canPull: true,
    isOpenedWithRecord: true,
    actionInfos,
  })
}

/**
 * The link to an application's progress. Detail screens have it. An edit form that opens in place of one adds it:
 * `actions: { procInfoLink }`.
 */
export const procInfoLink = {
  label: '流程信息',
  place: 'button',
  look: 'outline',
  link: {
    url: 'ProcDetailPage',
    paramsMap: ({ params, record }: Scope) => ({
      proc_instance_no: params.proc_instance_no,
      biz_no: record.biz_no,
    }),
  },
} as const satisfies ActionInfo

const mayDecide = ({ procAuthorityInfo }: ProcServ) => procAuthorityInfo.approval === 'yes'

/**
 * Checks the user's right to decide the current step, if its last read got no answer. Otherwise no check is needed:
 * without the right, the button is disabled.
 */
async function lackOfRight({ ctrl: { app, procServ } }: Scope<never>): Promise<string | undefined> {
  if (!procServ.isRightUnclear) return undefined
  await unlessGivenUp(app.stage, procServ.loadProcIsReadOrWrite())
  if (procServ.isRightUnclear) return noAnswerToRead
  return mayDecide(procServ) ? undefined : '您没有权限进行此操作'
}

/** Returns the parameters that most approval screens need: the name of the process and the `id` of the record. */
export const processAndRecord: Expression<Row, never> = ({ ctrl, params, record }) => ({
  proc_name: ctrl.procServ.instanceInfo.proc_name,
  id: ctrl.isRecordRead ? record.id : params.id,
})

/** Returns the condition that selects the record of the screen. */
export const ownId = ({ record }: Scope<never>) => eq('id', record.id)

interface ProcessUpdate<Name extends string> extends RecordScreen<Name> {
  process: string
  /** For a service that needs the record's real id in place of the usual placeholder. */
  isSentById?: true
}

/** Declares a form that corrects and resubmits an application. It closes once the server has stored it. */
export function processUpdate<Name extends string>(
  it: WithColumns<Name> & ProcessUpdate<NoInfer<Name>>,
): Generated
export function processUpdate(it: WithColumns<string> & ProcessUpdate<string>): Generated {
  // The servers find the application by its `proc_instance_no` and expect this condition as a placeholder:
  // it does not name the row with the id 1.
  const condition: ConditionInfo = it.isSentById
    ? ({ params, record }) => eq('id', params.id ?? record.id) // the user may have edited `record.id` on the form
    : eq('id', 1)
  return editScreen(
    it,
    fieldsOf(it.columns, it.fields, 'fields', withoutRules),
    { queryMethod: 'startProc', procName: it.process, isResubmission: true, conditionList: [condition] },
    {
      label: '确认',
      permissionService: `${it.service}_add`,
      confirm: '是否确认提交?',
      // Without `proc_instance_no` the server would create a second application.
      disableExpr: ({ ctrl }) => !ctrl.isRecordRead || !ctrl.procServ.proc_instance_no,
      then: 'close',
    },
  )
}

type PlainUpdate<Name extends string> = RecordScreen<Name> & { save: string; completeTip?: string }

/** Declares a form that changes a record, and closes once the server has stored it. */
export function plainUpdate<Name extends string>(
  it: WithColumns<Name> & PlainUpdate<NoInfer<Name>>,
): Generated
export function plainUpdate(it: WithColumns<string> & PlainUpdate<string>): Generated {
  return editScreen(
    { key: 'id', ...it },
    fieldsOf(it.columns, it.fields, 'fields'),
    { queryMethod: 'commonUpdate', conditionList: [ownId] },
    { label: it.save, permissionService: `${it.service}_update`, completeTip: it.completeTip, then: 'close' },
  )
}

function editScreen(
  it: RecordScreen<string>,
  fieldInfos: FieldInfo[],
  executor: Omit<ExecutorInfo, 'service'>,
  updated: ActionInfo,
): Generated {
  const valueList = fieldInfos.filter(({ isReadonly, sends }) => !isReadonly || sends).map(({ name }) => name)
  return recordScreen(it, {
    fieldInfos,
    actionInfos: {
      updated: {
        disableExpr: ({ ctrl }) => !ctrl.isRecordRead,
        ...updated,
        place: 'button',
        submitForm: true,
        executor: { service: it.service, valueList, ...executor },
      },
    },
  })
}

function recordScreen(it: RecordScreen<string>, usual: Omit<Definition, 'title' | 'sections' | 'group'>) {
  const { service, key, where, main, parts, noRecord } = it
  return screenOf(it, {
    ...usual,
    sections: parts ? ['fields', 'rows', 'buttons'] : ['fields', 'buttons'],
    group: 'fields',
    noRecord,
    main: { service, queryMethod: 'selectOne', conditionList: where ?? [namedBy(key)], ...main },
    lists: parts && { results: listOfParts(parts) },
  })
}

function namedBy(key?: string): ConditionInfo {
  return ({ params }) => {
    const colName = key ?? (params.proc_instance_no ? 'proc_instance_no' : 'id')
    return eq(colName, params[colName])
  }
}

function listOfParts({ by, where = [], ...rows }: WithColumns<string> & Parts<string, string>) {
  const keys = Object.entries(by ?? {}).map(
    ([colName, column]): ConditionInfo =>
      ({ record }) =>
        eq(colName, record[column]),
  )
  return listOf({ afterRecord: !!by, ...rows, where: [...keys, ...where] })
}
