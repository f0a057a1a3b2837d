import { addOutline, searchOutline } from 'ionicons/icons'
import type { Row, RuleType } from '../../backend/records'
import { isCard } from '../cards'
import type {
  ActionInfo,
  Columns,
  ConditionInfo,
  Expression,
  FieldInfo,
  ListInfo,
  ListViewInfo,
  LoaderInfo,
} from '../metadata'
import {
  fieldsOf,
  screenOf,
  withoutRules,
  type Family,
  type FieldOf,
  type Generated,
  type WithColumns,
} from './family'
import { isReturnedTo } from './returned'

/** The rows of a service, ten to a page and the newest first, each on a card. */
export interface Rows<Name extends string>
  extends
    Omit<LoaderInfo<Name>, 'conditionList' | 'valueList' | 'defaultLoad'>,
    Omit<ListViewInfo<Name>, 'columns'> {
  /** What all rows have in common, such as whose they are. */
  where?: ConditionInfo<Name>[]
}

type AnyRows = Rows<string> & { columns: Columns }

/** Rows of another family, for a tab. */
export function rows<Name extends string>(it: WithColumns<Name> & Rows<NoInfer<Name>>): AnyRows
export function rows(it: AnyRows): AnyRows {
  return it
}

/** A tab has a list of its own: the screen's rows with what the tab says otherwise, and with its `where` added. */
export interface Tab<Name extends string = string> extends Partial<Rows<Name>> {
  label: string | Expression<string, Name>
  /** Sent once the tab was chosen, for the server to pick the rows by. */
  proc_data_type?: string
  /** Quite other rows than the screen's, which its filters don't narrow. */
  rows?: AnyRows
}

interface List<Name extends string> extends Family<Name>, Rows<Name> {
  /** The fields of the filter form behind the search icon. */
  filters?: readonly FieldOf<Name>[]
  /** By action name. Only the list on show is read. */
  tabs?: Record<string, Tab<Name>>
  /** The tab that is chosen from the start. Without it the first shows, and its word is not sent until a tap. */
  startTab?: string | Expression<string | undefined, Name>
  readsAllTabs?: boolean
  /** The screen behind the plus, and its parameters. */
  add?: string
  addWith?: Expression<Row, Name>
}

export function plainList<Name extends string>(it: WithColumns<Name> & List<NoInfer<Name>>): Generated
export function plainList(it: WithColumns<string> & List<string>): Generated {
  const { add, addWith, tabs, startTab, readsAllTabs } = it
  const fieldInfos = fieldsOf(it.columns, it.filters ?? [], 'filters', withoutRules)
  const tabEntries = Object.entries(tabs ?? {})
  return screenOf(it, {
    sections: ['filters', 'rows'],
    group: 'filters',
    refreshWhenViewEnter: true,
    canPull: true,
    fieldInfos,
    lists: tabs
      ? Object.fromEntries(tabEntries.map(([name, tab]) => [name, listOfTab(it, tab, fieldInfos)]))
      : { results: listOf(it, fieldInfos) },
    startTab: typeof startTab === 'string' ? () => startTab : startTab,
    readsAllTabs,
    actionInfos: {
      ...(it.filters?.length && { filter, reload }),
      ...(add && {
        add: { icon: addOutline, label: '新增', place: 'header', link: { url: add, paramsMap: addWith } },
      }),
      ...Object.fromEntries(tabEntries.map(([name, { label }]) => [name, tabAction(name, label)])),
    },
  })
}

interface ProcessList<Name extends string> extends List<Name> {
  /** Opens in place of `detail` for an application that waits for the user to hand it in again. */
  update?: string
}

/**
 * Applications by what the user has to do with them: all, applied for, to be decided, decided. The badge of a card
 * says how its application stands, unless the screen has another one.
 */
export function processList<Name extends string>(
  it: WithColumns<Name> & ProcessList<NoInfer<Name>>,
): Generated
export function processList({ update, card, ...it }: WithColumns<string> & ProcessList<string>): Generated {
  const editOrRead: Expression = ({ ctrl, item, user }) =>
    isReturnedTo(user, item) ? update : ctrl.evaluate(it.detail)
  return plainList({
    tabs: processTabs,
    ...it,
    card: isCard(card) ? { badge: 'proc_state', ...card } : card,
    ...(update && { detail: editOrRead }),
  })
}

const processTabs = {
  all: { label: '全部', proc_data_type: 'myall' },
  mine: { label: '我的申请', proc_data_type: 'mine' },
  toApprovedByMe: { label: '待我处理', proc_data_type: 'wait' },
  approvedByMe: { label: '我已处理', proc_data_type: 'processed' },
}

const filter: ActionInfo = {
  icon: searchOutline,
  label: '筛选',
  place: 'header',
  invocation: ({ ctrl }) => ctrl.toggleFilters(),
}

const reload: ActionInfo = { label: '搜索', place: 'filter', invocation: ({ ctrl }) => ctrl.refreshLoader() }

/** For the screens that have it: `actions: { reset }`, or `{ reset: { ...reset, place: 'header' } }`. */
export const reset = {
  label: '重置',
  place: 'filter',
  look: 'outline',
  invocation: ({ ctrl }) => ctrl.resetFields(),
} as const satisfies ActionInfo<never>

function tabAction(name: string, label: ActionInfo['label']): ActionInfo {
  return {
    label,
    place: 'tab',
    invocation: ({ ctrl }) => {
      ctrl.showTab(name)
      return ctrl.refreshLoader()
    },
  }
}

function listOfTab(all: AnyRows, { proc_data_type, rows, ...tab }: Tab, filters: FieldInfo[]): ListInfo {
  const where = [...(all.where ?? []), ...(tab.where ?? [])]
  return { ...(rows ? listOf(rows) : listOf({ ...all, ...tab, where }, filters)), proc_data_type }
}

export function listOf(it: AnyRows, filters: FieldInfo[] = []): ListInfo {
  const { card, columns, detail, caption, noItems, transform, where = [], ...read } = it
  return {
    view: { card, columns, detail, caption, noItems, transform },
    loader: {
      orders: [{ colName: 'create_time', orderType: 'desc' }],
      procDataTypeExpr: ({ ctrl }) => ctrl.proc_data_type,
      ...read,
      conditionList: [...where, ...filters.flatMap(conditionOf)],
    },
  }
}

function conditionOf(info: FieldInfo): ConditionInfo[] {
  if (info.filter === false) return []
  return [{ field: info.name, colName: info.name, ruleType: usualRule(info), ...info.filter }]
}

/** Texts are found by a part of them, times by their day: who searches doesn't know the minute. */
function usualRule({ editor, inputType }: FieldInfo): RuleType {
  if (editor === 'datetime') return 'between'
  const isText = editor === 'textarea' || (editor === 'input' && inputType !== 'number')
  return isText ? '[like]' : 'eq'
}
