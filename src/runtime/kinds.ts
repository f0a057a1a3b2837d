import { addOutline, searchOutline } from 'ionicons/icons'
import { markRaw, type Component } from 'vue'
import { eq, type Condition, type Row, type RuleType } from '../backend/records'
import type { Services } from '../backend/services'
import type { NavParams, ScreenClass } from '../ui/Screen'
import { BasePage } from './BasePage'
import type {
  ActionInfo,
  Card,
  Column,
  Definition,
  Expression,
  ExecutorInfo,
  FieldInfo,
  Group,
  ListViewInfo,
  LoaderInfo,
  Scope,
} from './metadata'

// The kinds of generated screen. Each fills in what all its screens share; a declaration says the rest.

type Columns = Record<string, Column>
/** `NoInfer`: a misspelt column is an error that names the right ones, not a new column. */
type NameIn<Its extends Columns> = NoInfer<Extract<keyof Its, string>>
/** A column as the family has it, or with what is different on this screen. */
type FieldOf<Its extends Columns> = NameIn<Its> | readonly [name: NameIn<Its>, different: Partial<Column>]

/** For fields that are sent without being shown. */
export const hidden: Partial<Column> = { hidden: () => true }
/** For fields that can be read but not changed here. */
export const shown: Partial<Column> = { editor: 'text' }

/** A record for a picker, anything else as it stands. */
type Prefill<Its extends Columns> = Expression<{ [Name in NameIn<Its>]?: unknown }>

interface Family<Its extends Columns> {
  title: string
  /** Where the records are kept: the service without suffix. */
  service: string
  columns: Its
  /** What the usual definition lacks or should have otherwise. */
  more?: Partial<Pick<Definition, 'loaders' | 'actionInfos' | 'listViewInfos' | 'refreshWhenViewEnter'>>
}

interface PlainList<Its extends Columns> extends Family<Its> {
  filters: FieldOf<Its>[]
  card: Card<NameIn<Its>> | Component
  /** The screen that a tap on a card opens. */
  detail: ListViewInfo['detailPage']
  /** What differs from reading the service's rows, the newest first. */
  results?: Partial<LoaderInfo>
  /** Filters that are set from the start. */
  prefill?: Prefill<Its>
  /** Stands in place of an empty list. */
  noItems?: string
}

interface ProcessList<Its extends Columns> extends PlainList<Its> {
  /** The screen behind the plus, where there is one. */
  add?: string
  addWith?: Expression<Row>
}

/** Records by what the user has to do with them: all, applied for, to be decided, decided. */
export function processList<const Its extends Columns>(it: ProcessList<Its>): ScreenClass {
  const add: ActionInfo = {
    icon: addOutline,
    label: '新增',
    place: 'header',
    link: { url: it.add!, paramsMap: it.addWith },
  }
  return listScreen(it, {
    ...(it.add && { add }),
    all: tab('全部', 'myall'),
    mine: tab('我的申请', 'mine'),
    toApprovedByMe: tab('待我处理', 'wait'),
    approvedByMe: tab('我已处理', 'processed'),
  })
}

export function plainList<const Its extends Columns>(it: PlainList<Its>): ScreenClass {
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

function listScreen<Its extends Columns>(
  it: PlainList<Its>,
  actionInfos: Record<string, ActionInfo>,
): ScreenClass {
  const fieldInfos = fieldsOf(it.columns, it.filters, 'filters', withoutRules)
  return generated({
    title: it.title,
    refreshWhenViewEnter: true,
    prefill: it.prefill,
    fieldInfos,
    loaders: {
      results: {
        service: it.service,
        queryMethod: 'select',
        semantics: 'list',
        orders: [{ colName: 'create_time', orderType: 'desc' }],
        procDataTypeExpr: ({ ctrl }) => ctrl.rtMap.proc_data_type,
        conditionList: fieldInfos.map((info) => ({ colName: info.name, ruleType: filterRule(info) })),
        ...it.results,
      },
      ...pickerLoaders(fieldInfos),
      ...it.more?.loaders,
    },
    actionInfos: {
      filter: {
        icon: searchOutline,
        label: '筛选',
        place: 'header',
        invocation: ({ ctrl }) => (ctrl.rtMap.showFilter = !ctrl.rtMap.showFilter),
      },
      ...actionInfos,
      reload: {
        label: '搜索',
        place: 'filter',
        invocation: ({ ctrl }) => ctrl.refreshLoader(ctrl.rtMap.list),
      },
      // Nothing else takes back what was chosen from options, wheels and pickers.
      reset: { label: '重置', place: 'filter', invocation: ({ ctrl }) => ctrl.resetFields('filters') },
      ...it.more?.actionInfos,
    },
    listViewInfos: {
      results: { card: it.card as Card, detailPage: it.detail, noItems: it.noItems },
      ...it.more?.listViewInfos,
    },
  })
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
export function processAdd<const Its extends Columns>(it: AddForm<Its> & { process: string }): ScreenClass {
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
export function plainAdd<const Its extends Columns>(it: AddForm<Its> & { completeTip: string }): ScreenClass {
  return addScreen(it, {
    apply: { completeTip: it.completeTip, postActions: ['close'] },
    close: { onlyAfterSuccess: true, invocation: ({ ctrl }) => ctrl.close() },
  })
}

function addScreen<Its extends Columns>(
  it: AddForm<Its> & { process?: string },
  { apply, ...followUps }: Record<string, ActionInfo>,
): ScreenClass {
  const fieldInfos = fieldsOf(it.columns, it.fields, 'filters')
  return generated({
    title: it.title,
    procName: it.process,
    prefill: it.prefill,
    fieldInfos,
    loaders: { ...pickerLoaders(fieldInfos), ...it.more?.loaders },
    actionInfos: {
      apply: {
        label: it.apply,
        place: 'button',
        permissionService: `${it.service}_add`,
        submitForm: 'filters',
        executor: {
          service: it.service,
          queryMethod: it.process ? 'startProc' : 'commonAdd',
          valueList: fieldInfos.map(({ name }) => name),
          ...it.executor,
        },
        ...apply,
      },
      ...followUps,
      ...it.more?.actionInfos,
    },
    listViewInfos: { ...it.more?.listViewInfos },
  })
}

interface Detail<Its extends Columns> extends Family<Its> {
  fields: FieldOf<Its>[]
  /** What the approval screen is told besides the process; false where nobody decides. */
  approval?: Expression<Row> | false
  approvalPage?: string | Expression<string>
  /** What differs from reading the record that the parameters name. */
  main?: Partial<LoaderInfo>
}

/** One record with its process. */
export function detail<const Its extends Columns>(it: Detail<Its>): ScreenClass {
  const fieldInfos = fieldsOf(it.columns, it.fields, 'fields', readOnly)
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
  return generated({
    title: it.title,
    refreshWhenViewEnter: true,
    fieldInfos,
    loaders: { main: { ...recordOf(it.service), ...it.main }, ...it.more?.loaders },
    actionInfos: { ...(it.approval !== false && { approveLink, procInfoLink }), ...it.more?.actionInfos },
    listViewInfos: { ...it.more?.listViewInfos },
  })
}

/** What most families tell the approval screen: which process it is, and which record. */
export const processAndRecord: Expression<Row> = ({ ctrl }) => ({
  proc_name: ctrl.procServ.instanceInfo.proc_name,
  id: ctrl.navParams.get('id'),
})

/** A record that is changed and handed in again. */
export function processUpdate<const Its extends Columns>(
  it: Family<Its> & { fields: FieldOf<Its>[]; main?: Partial<LoaderInfo>; executor?: Partial<ExecutorInfo> },
): ScreenClass {
  const fieldInfos = fieldsOf(it.columns, it.fields, 'fields', withoutRules)
  return generated({
    title: it.title,
    fieldInfos,
    loaders: {
      main: { ...recordOf(it.service), ...it.main },
      ...pickerLoaders(fieldInfos),
      ...it.more?.loaders,
    },
    actionInfos: {
      updated: {
        label: '确认',
        place: 'button',
        permissionService: `${it.service}_add`,
        disableExpr: ({ ctrl: { mainModel } }) => !(mainModel.id || mainModel.proc_instance_no), // no record yet
        submitForm: 'fields',
        confirm: '是否确认提交?',
        executor: {
          service: it.service,
          queryMethod: 'startProc',
          valueList: writable(fieldInfos),
          conditionList: [() => eq('id', 1)],
          ...it.executor,
        },
      },
      ...it.more?.actionInfos,
    },
    listViewInfos: { ...it.more?.listViewInfos },
  })
}

/** Makes a screen of a definition, for the few that are of no kind. */
export function generated(definition: Definition): ScreenClass {
  markRaw(definition) // it never changes, and its cards may be components
  return class extends BasePage {
    constructor(app: Services, navParams?: NavParams) {
      super(app, navParams, definition)
    }
  }
}

/** The record that the opener named, by its process or by its id. */
function recordOf(service: string): LoaderInfo {
  const named = ({ ctrl }: Scope): Condition | undefined => {
    const colName = ['proc_instance_no', 'id'].find((name) => ctrl.navParams.get(name))
    return colName ? eq(colName, ctrl.navParams.get(colName)) : undefined
  }
  return { service, queryMethod: 'selectOne', semantics: 'detail', conditionList: [named] }
}

function fieldsOf<Its extends Columns>(
  columns: Its,
  fields: FieldOf<Its>[],
  namePrefix: Group,
  adapt = (column: Column) => column,
): FieldInfo[] {
  return fields.map((field) => {
    const [name, different] = typeof field === 'string' ? [field] : field
    return { ...adapt(columns[name]!), ...different, name, namePrefix }
  })
}

/** Rules and stars belong to the form that files a record. */
function withoutRules({ rules: _rules, star: _star, ...column }: Column): Column {
  return column
}

function readOnly(column: Column): Column {
  const { editor } = column
  const isShownAsIs = ['user_list', 'finderimg', 'filelist', 'note'].includes(editor)
  const shown = isShownAsIs ? editor : editor === 'textarea' ? 'note' : 'text'
  return { ...withoutRules(column), editor: shown, isReadonly: true }
}

function writable(fields: FieldInfo[]): string[] {
  return fields.filter(({ editor }) => editor !== 'text' && editor !== 'note').map(({ name }) => name)
}

function pickerLoaders(fields: FieldInfo[]): Record<string, LoaderInfo> {
  return Object.fromEntries(
    fields.flatMap(({ name, dispLoader }) => (dispLoader ? [[name, dispLoader]] : [])),
  )
}
