import type { Option } from '../backend/dictionary'
import type { Condition, DependKey, QueryOrder, Response, Row, RuleType } from '../backend/records'
import type { SysUser } from '../backend/users'
import type { BasePage } from './BasePage'

// The records that describe a generated screen. Kinds fill them in; the runtime and its view read them.

/** Evaluated when its value is needed. One that fails gives no value and stops nobody. */
export type Expression<Value = unknown, Names = object> = (scope: Scope & Names) => Value

export interface Scope {
  ctrl: BasePage
  /** The signed-in user; an empty record until the account was read. */
  user: SysUser
  /** The row that was tapped. */
  item: Row
}

/** The form that a field belongs to: what the user types, or the record that the screen is about. */
export type Group = 'filters' | 'fields'

export type Editor =
  | 'input'
  | 'textarea'
  | 'select'
  | 'date'
  | 'datetime'
  | 'finder'
  | 'user_list'
  | 'finderimg'
  | 'filelist'
  | 'text'
  | 'note'

/** A column of a family's records, described once for all its screens. */
export interface Column {
  label: string
  editor: Editor
  inputType?: 'text' | 'number' | 'tel'
  /** Fixed choices, or the type of a list in the school's dictionary. */
  options?: Option[] | string
  /** The records that a picker offers. */
  dispLoader?: LoaderInfo
  /** Columns of the picked record that fill other fields: column of the record, name of the field. */
  fieldsMap4Finder?: Record<string, string>
  rules?: Rules
  /** Marks the label with a star, which alone checks nothing. */
  star?: boolean
  isReadonly?: boolean
  /** Depends on other fields as a rule: `({ record }) => record.transport !== '其他'`. */
  hidden?: Expression<boolean, { record: Row }>
}

export type Columns = Record<string, Column>

export interface Rules {
  required?: boolean
  minlength?: number
  maxlength?: number
  min?: number
  max?: number
  /** The whole input must match. */
  pattern?: string
  /** What the user reads instead of the usual message. */
  messages?: Partial<Record<Exclude<keyof Rules, 'messages'>, string>>
}

export interface FieldInfo extends Column {
  name: string
  namePrefix: Group
}

export interface LoaderInfo {
  /** Without the suffix that reads have. */
  service: string
  queryMethod: 'select' | 'selectOne' | 'selectByUser'
  semantics: 'list' | 'detail' | 'fieldDisp'
  pageSize?: number
  orders?: QueryOrder[]
  conditionList?: ConditionInfo[]
  /** For pickers: the column that is stored, the column that is shown. */
  valueList?: string[]
  /** "dic" for reads of the dictionary. */
  sourceType?: 'dic'
  modle?: 'pay' | 'third'
  /** Read for each row and kept as its `subCh`, such as the lines of an order. */
  children?: { service: string; key: string }
  enableExpr?: Expression<boolean>
  procDataTypeExpr?: Expression<string | undefined>
  callbackJs?: Expression<unknown, { resp: Response }>
}

/**
 * A condition that follows a field is left out while the field is empty. One that is worked out names what the
 * request is about, one record or the user's own rows: without its value nothing is sent at all.
 */
export type ConditionInfo = FieldCondition | Expression<Condition | undefined>

export interface FieldCondition {
  colName: string
  ruleType: RuleType
  /** Takes a picker's keyword instead of a field's value. */
  is4FinderFilter?: true
}

export interface ExecutorInfo {
  service: string
  queryMethod: 'startProc' | 'commonAdd' | 'commonUpdate' | 'commonDelete' | 'add' | 'update'
  /** The columns that are sent, each from the field of its name. */
  valueList?: readonly string[]
  /** Columns that no field holds. */
  values?: Expression<Row>
  /** One row is written for each of these, which `values` knows as `item`. */
  itemsExpr?: Expression<Row[]>
  conditionList?: ConditionInfo[]
  permitConditionLess?: true
  infoType?: string
  /** The process to start; without one it is the process that the record has already. */
  procName?: string
  enableExpr?: Expression<boolean>
  depend_keys?: DependKey[]
  /** Written with the first row, after it. */
  subexecutors?: ExecutorInfo[]
  siblingExecutors?: ExecutorInfo[]
  callbackJs?: Expression<unknown, { resp: Response }>
}

export interface LinkInfo {
  url: string | Expression<string>
  /** Parameters without a value are left out. */
  paramsMap?: Expression<Row>
}

/** Whatever a person can set off. It writes, or opens a screen, or runs something of the screen's own. */
export interface ActionInfo {
  label?: string | Expression<string>
  icon?: string
  /** Where it is drawn: "row" in every row of a list. Follow-ups are drawn nowhere. */
  place?: 'header' | 'tab' | 'filter' | 'button' | 'menu' | 'row'
  hidden?: Expression<boolean>
  disableExpr?: Expression<boolean>
  /** The service that the user must be allowed to call. */
  permissionService?: string
  submitForm?: Group
  confirm?: string
  /** What the user reads after a successful write whose answer says nothing. */
  completeTip?: string
  /** After a successful write: the screen closes or is read again, or the tapped row goes. */
  then?: 'close' | 'reload' | 'drop'
  /** Follow-ups by name, once a write has been answered, whatever the answer. */
  postActions?: string[]
  executor?: ExecutorInfo
  link?: LinkInfo
  invocation?: Expression
}

/** A component that draws rows in a screen's own way. (Vue's own type would let any card pass for one.) */
export type RowView = abstract new (...props: never[]) => unknown

export interface ListViewInfo {
  card: Card | RowView
  /** What the card names. */
  columns?: Columns
  /** Stands above the rows. */
  caption?: string
  /** The screen that a tapped row opens. A function chooses it, or does something else. */
  detailPage?: string | Expression
  noItems?: string
}

/** What a card shows of its row: a column, a part of one, or a text made of several. */
export type CardText<Name extends string = string> = Name | CardColumn<Name> | ((row: Row) => unknown)

export interface CardColumn<Name extends string = string> {
  column: Name
  prefix?: string
  cut?: number
  /** Markup from the server, cleaned. */
  isRich?: true
}

export interface PlainBadge<Name extends string = string> {
  column: Name
  isPlain: true
}

export interface Card<Name extends string = string> {
  picture?: string | ((row: Row) => string)
  head?: CardText<Name>
  /** A process state in its colour, or anything else in a plain one. */
  badge?: Name | PlainBadge<Name>
  /** The right text stands out. */
  second?: [left?: CardText<Name>, right?: CardText<Name>]
  foot?: [left?: CardText<Name>, right?: CardText<Name>]
  /** Columns with their labels, one to a line or two side by side. */
  lines?: (Name | readonly [left: Name, right: Name])[]
}

/** A generated screen. */
export interface Definition {
  title: string
  fieldInfos: FieldInfo[]
  loaders: Record<string, LoaderInfo>
  actionInfos: Record<string, ActionInfo>
  listViewInfos: Record<string, ListViewInfo>
  refreshWhenViewEnter?: boolean
  /** The parameters are the record as its list has it, and show until it was read. */
  isOpenedWithRecord?: true
  /** Values before the first load: a record for a picker, anything else as it stands. */
  prefill?: Expression<Row>
}
