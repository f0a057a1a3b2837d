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
  /** The conditions that all rows meet, such as their owner. */
  where?: ConditionInfo<Name>[]
}

type AnyRows = Rows<string> & { columns: Columns }

/** Declares rows of another family, for a tab. */
export function rows<Name extends string>(it: WithColumns<Name> & Rows<NoInfer<Name>>): AnyRows
export function rows(it: AnyRows): AnyRows {
  return it
}

/** Each tab has its own list. The tab's options override those of the screen's list, but its `where` is added. */
export interface Tab<Name extends string = string> extends Partial<Rows<Name>> {
  label: string | Expression<string, Name>
  /** Sent only after the tab was chosen. The server selects the rows by it. */
  proc_data_type?: string
  /** Replaces the screen's rows with those of another family. The screen's filters don't apply to them. */
  rows?: AnyRows
}

interface List<Name extends string> extends Family<Name>, Rows<Name> {
  /** The fields of the filter form behind the search icon. */
  filters?: readonly FieldOf<Name>[]
  /** By action name. Only the visible list is read, unless `readsAllTabs` is set. */
  tabs?: Record<string, Tab<Name>>
  /**
   * The tab that is selected when the screen opens. Without it the first tab shows, and its `proc_data_type` is not
   * sent until the user taps a tab.
   */
  startTab?: string | Expression<string | undefined, Name>
  readsAllTabs?: boolean
  /** The screen that the plus button opens, and its parameters. */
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
  /** The screen that opens in place of `detail` for an application that was returned to the user for correction. */
  update?: string
}

/**
 * Declares a list of applications with four tabs: all, submitted by the user, waiting for the user's decision, and
 * decided by the user. The badge of a card shows the process state, unless the screen sets another one.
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

/** The button that resets the form. To add it: `actions: { reset }`, or `{ reset: { ...reset, place: 'header' } }`. */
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

/** Returns the default rule. A text matches by a part of it, a time by its day: users don't know the exact minute. */
function usualRule({ editor, inputType }: FieldInfo): RuleType {
  if (editor === 'datetime') return 'between'
  const isText = editor === 'textarea' || (editor === 'input' && inputType !== 'number')
  return isText ? '[like]' : 'eq'
}
