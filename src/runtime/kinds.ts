import { addOutline, searchOutline } from 'ionicons/icons'
import { markRaw } from 'vue'
import { eq, type Condition, type Row, type RuleType } from '../backend/records'
import type { Services } from '../backend/services'
import type { NavParams } from '../ui/Screen'
import { BasePage } from './BasePage'
import { fieldsOf, readOnly, withoutRules, writable, type FieldOf, type NameIn } from './fields'
import type {
  ActionInfo,
  Card,
  Column,
  Columns,
  ConditionInfo,
  Definition,
  ExecutorInfo,
  Expression,
  FieldInfo,
  ListViewInfo,
  LoaderInfo,
  RowView,
  Scope,
} from './metadata'

export { hidden, shown } from './fields'

// The kinds of generated screen. Each fills in what all its screens share; a declaration says the rest.
// What a declaration can't say, a class of the screen's own can: class X extends processAdd({ … }) { … }.

interface Family<Its extends Columns> {
  title: string
  /** Where the records are kept: the service without suffix. */
  service: string
  columns: Its
  /** What the usual definition lacks or should have otherwise. */
  more?: Partial<Pick<Definition, 'loaders' | 'actionInfos' | 'listViewInfos' | 'refreshWhenViewEnter'>>
}

/** Records of a service, the newest first, each on a card. */
interface Rows<Its extends Columns> {
  service: string
  columns: Its
  card: Card<NameIn<Its>> | RowView
  /** The screen that a tap on a card opens. */
  detail?: ListViewInfo['detailPage']
  /** What all rows have in common, such as whose they are. */
  where?: ConditionInfo[]
  /** What else differs from reading the service's rows. */
  results?: Partial<LoaderInfo>
  /** Stands in place of an empty list. */
  noItems?: string
}

interface PlainList<Its extends Columns> extends Family<Its>, Rows<Its> {
  filters?: FieldOf<Its>[]
  /** Filters that are set from the start. */
  prefill?: Prefill<Its>
}

/** A record for a picker, anything else as it stands. */
type Prefill<Its extends Columns> = Expression<{ [Name in NameIn<Its>]?: unknown }>

interface ProcessList<Its extends Columns> extends PlainList<Its> {
  /** The screen behind the plus, where there is one. */
  add?: string
  addWith?: Expression<Row>
  /** Opens in place of `detail` for an application that waits to be handed in again. */
  update?: string
}

/** Records by what the user has to do with them: all, applied for, to be decided, decided. */
export function processList<const Its extends Columns>(it: ProcessList<Its>) {
  const { add, addWith, update, detail } = it
  const list = update
    ? { ...it, detail: ({ item }: Scope) => (item.proc_state === '待提交' ? update : detail) }
    : it
  return listScreen(list, {
    ...(add && {
      add: { icon: addOutline, label: '新增', place: 'header', link: { url: add, paramsMap: addWith } },
    }),
    all: tab('全部', 'myall'),
    mine: tab('我的申请', 'mine'),
    toApprovedByMe: tab('待我处理', 'wait'),
    approvedByMe: tab('我已处理', 'processed'),
  })
}

export function plainList<const Its extends Columns>(it: PlainList<Its>) {
  return listScreen(it, {})
}

/** A tab that shows the same list with other rows, or with `list` a list of its own. */
export function tab(label: ActionInfo['label'], proc_data_type?: string, list = 'results'): ActionInfo {
  return {
    label,
    place: 'tab',
    invocation: ({ ctrl }) => {
      Object.assign(ctrl.rtMap, { proc_data_type, list })
      return ctrl.refreshLoader(list)
    },
  }
}

function listScreen(it: PlainList<Columns>, actionInfos: Record<string, ActionInfo>) {
  const fieldInfos = fieldsOf(it.columns, it.filters ?? [], 'filters', withoutRules)
  const { loaders, listViewInfos } = rows(it, fieldInfos)
  return screen(it, {
    refreshWhenViewEnter: true,
    prefill: it.prefill,
    fieldInfos,
    loaders: { ...loaders, ...pickerLoaders(fieldInfos) },
    actionInfos: { ...(it.filters?.length && filterActions), ...actionInfos },
    listViewInfos,
  })
}

const filterActions: Record<string, ActionInfo> = {
  filter: {
    icon: searchOutline,
    label: '筛选',
    place: 'header',
    invocation: ({ ctrl }) => (ctrl.rtMap.showFilter = !ctrl.rtMap.showFilter),
  },
  reload: {
    label: '搜索',
    place: 'filter',
    invocation: ({ ctrl }) => ctrl.refreshLoader(ctrl.rtMap.list),
  },
  // Nothing else takes back what was chosen from options, wheels and pickers.
  reset: { label: '重置', place: 'filter', invocation: ({ ctrl }) => ctrl.resetFields('filters') },
}

function rows(
  it: Rows<Columns> & { caption?: string },
  filters: FieldInfo[] = [],
): Pick<Definition, 'loaders' | 'listViewInfos'> {
  const { card, columns, detail: detailPage, caption, noItems, where = [] } = it
  const results: LoaderInfo = {
    service: it.service,
    queryMethod: 'select',
    semantics: 'list',
    orders: [{ colName: 'create_time', orderType: 'desc' }],
    procDataTypeExpr: ({ ctrl }) => ctrl.rtMap.proc_data_type,
    conditionList: [...where, ...filters.map((info) => ({ colName: info.name, ruleType: filterRule(info) }))],
    ...it.results,
  }
  return { loaders: { results }, listViewInfos: { results: { card, columns, detailPage, caption, noItems } } }
}

/** Texts are found by a part of them, times by their day: who searches doesn't know the minute. */
function filterRule({ editor, inputType }: Column): RuleType {
  if (editor === 'datetime') return 'between'
  const isText = editor === 'textarea' || (editor === 'input' && inputType !== 'number')
  return isText ? '[like]' : 'eq'
}

interface AddForm<Its extends Columns> extends Family<Its> {
  fields: FieldOf<Its>[]
  /** What the button says. */
  apply: string
  prefill?: Prefill<Its>
  executor?: Partial<ExecutorInfo>
}

/** A form that starts a process, and makes way for its progress. */
export function processAdd<const Its extends Columns>(it: AddForm<Its> & { process: string }) {
  return addScreen(it, {
    apply: { postActions: ['toProcDetail'] },
    toProcDetail: {
      invocation: ({ ctrl }) => {
        const { proc_instance_no, biz_no } = ctrl.procServ
        return ctrl.leaveFor('ProcDetailPage', { proc_instance_no, biz_no })
      },
    },
  })
}

/** A form that adds a record, and closes once the server has it. */
export function plainAdd<const Its extends Columns>(it: AddForm<Its> & { completeTip: string }) {
  return addScreen(it, { apply: { completeTip: it.completeTip, then: 'close' } })
}

function addScreen(
  it: AddForm<Columns> & { process?: string },
  { apply, ...followUps }: Record<string, ActionInfo>,
) {
  const fieldInfos = fieldsOf(it.columns, it.fields, 'filters')
  return screen(it, {
    prefill: it.prefill,
    fieldInfos,
    loaders: pickerLoaders(fieldInfos),
    actionInfos: {
      apply: {
        label: it.apply,
        place: 'button',
        permissionService: `${it.service}_add`,
        submitForm: 'filters',
        executor: {
          service: it.service,
          queryMethod: it.process ? 'startProc' : 'commonAdd',
          procName: it.process,
          valueList: fieldInfos.map(({ name }) => name),
          ...it.executor,
        },
        ...apply,
      },
      ...followUps,
    },
    listViewInfos: {},
  })
}

/** A screen about one record, perhaps with a list of what belongs to it. */
interface RecordScreen<Its extends Columns, Parts extends Columns> extends Family<Its> {
  fields: FieldOf<Its>[]
  /** What differs from reading the record that the parameters name. */
  main?: Partial<LoaderInfo>
  parts?: Rows<Parts> & { caption?: string }
}

interface Detail<Its extends Columns, Parts extends Columns> extends RecordScreen<Its, Parts> {
  /** What the approval screen is told besides the process; false where nobody decides. */
  approval?: Expression<Row> | false
  approvalPage?: string | Expression<string>
}

/** One record with its process. */
export function detail<const Its extends Columns, const Parts extends Columns = Columns>(
  it: Detail<Its, Parts>,
) {
  const approveLink: ActionInfo = {
    label: '前往审批',
    place: 'button',
    disableExpr: ({ ctrl }) => ctrl.procServ.procAuthorityInfo.approval !== 'yes',
    link: {
      url: it.approvalPage ?? 'ApprovalPage',
      paramsMap: (scope) => {
        const more = it.approval ? it.approval(scope) : {}
        return { proc_instance_no: scope.ctrl.navParams.get('proc_instance_no'), ...more }
      },
    },
  }
  const procInfoLink: ActionInfo = {
    label: '流程信息',
    place: 'button',
    link: {
      url: 'ProcDetailPage',
      paramsMap: ({ ctrl }) => ({
        proc_instance_no: ctrl.navParams.get('proc_instance_no'),
        biz_no: ctrl.mainModel.biz_no,
      }),
    },
  }
  return recordScreen(it, fieldsOf(it.columns, it.fields, 'fields', readOnly), {
    refreshWhenViewEnter: true,
    isOpenedWithRecord: true,
    actionInfos: it.approval === false ? {} : { approveLink, procInfoLink },
  })
}

/** What most families tell the approval screen: which process it is, and which record. */
export const processAndRecord: Expression<Row> = ({ ctrl }) => ({
  proc_name: ctrl.procServ.instanceInfo.proc_name,
  id: ctrl.navParams.get('id'),
})

interface Update<Its extends Columns, Parts extends Columns> extends RecordScreen<Its, Parts> {
  executor?: Partial<ExecutorInfo>
}

/** An application that is changed and handed in again. */
export function processUpdate<const Its extends Columns, const Parts extends Columns>(
  it: Update<Its, Parts>,
) {
  return updateScreen(it, fieldsOf(it.columns, it.fields, 'fields', withoutRules), {
    label: '确认',
    permissionService: `${it.service}_add`,
    confirm: '是否确认提交?',
    executor: { service: it.service, queryMethod: 'startProc', conditionList: [() => eq('id', 1)] },
  })
}

/** A record that is changed, and closes once the server has it. */
export function plainUpdate<const Its extends Columns, const Parts extends Columns = Columns>(
  it: Update<Its, Parts> & { save: string; completeTip: string },
) {
  return updateScreen(it, fieldsOf(it.columns, it.fields, 'fields'), {
    label: it.save,
    permissionService: `${it.service}_update`,
    completeTip: it.completeTip,
    then: 'close',
    executor: {
      service: it.service,
      queryMethod: 'commonUpdate',
      conditionList: [({ ctrl }) => eq('id', ctrl.mainModel.id)],
    },
  })
}

function updateScreen(
  it: RecordScreen<Columns, Columns> & { executor?: Partial<ExecutorInfo> },
  fieldInfos: FieldInfo[],
  updated: ActionInfo & { executor: ExecutorInfo },
) {
  return recordScreen(it, fieldInfos, {
    actionInfos: {
      updated: {
        ...updated,
        place: 'button',
        disableExpr: ({ ctrl: { mainModel } }) => !(mainModel.id || mainModel.proc_instance_no), // no record yet
        submitForm: 'fields',
        executor: { ...updated.executor, valueList: writable(fieldInfos), ...it.executor },
      },
    },
  })
}

function recordScreen(
  it: RecordScreen<Columns, Columns>,
  fieldInfos: FieldInfo[],
  usual: Pick<Definition, 'actionInfos' | 'refreshWhenViewEnter' | 'isOpenedWithRecord'>,
) {
  const parts = it.parts && rows(it.parts)
  return screen(it, {
    ...usual,
    fieldInfos,
    loaders: {
      main: { ...recordOf(it.service), ...it.main },
      ...parts?.loaders,
      ...pickerLoaders(fieldInfos),
    },
    listViewInfos: { ...parts?.listViewInfos },
  })
}

/** The record that the opener named, by its process or by its id. */
function recordOf(service: string): LoaderInfo {
  const named = ({ ctrl }: Scope): Condition | undefined => {
    const colName = ['proc_instance_no', 'id'].find((name) => ctrl.navParams.get(name))
    return colName ? eq(colName, ctrl.navParams.get(colName)) : undefined
  }
  return { service, queryMethod: 'selectOne', semantics: 'detail', conditionList: [named] }
}

function pickerLoaders(fields: FieldInfo[]): Record<string, LoaderInfo> {
  return Object.fromEntries(
    fields.flatMap(({ name, dispLoader, isReadonly }) =>
      dispLoader && !isReadonly ? [[name, dispLoader]] : [],
    ),
  )
}

function screen({ title, more = {} }: Family<Columns>, usual: Omit<Definition, 'title'>) {
  return generated({
    title,
    ...usual,
    ...more,
    loaders: { ...usual.loaders, ...more.loaders },
    actionInfos: { ...usual.actionInfos, ...more.actionInfos },
    listViewInfos: { ...usual.listViewInfos, ...more.listViewInfos },
  })
}

/** Makes a screen of a definition, for the few that are of no kind. */
export function generated(definition: Definition): new (app: Services, navParams?: NavParams) => BasePage {
  markRaw(definition) // it never changes, and its cards may be components
  return class extends BasePage {
    constructor(app: Services, navParams?: NavParams) {
      super(app, navParams, definition)
    }
  }
}
