import type { Option } from '../backend/dictionary'
import type { Events } from '../backend/events'
import type {
  Condition,
  DependKey,
  Query,
  QueryGroup,
  QueryOrder,
  Response,
  Row,
  RuleType,
} from '../backend/records'
import type { Cells, Known } from '../backend/tables'
import type { Student, SysUser } from '../backend/users'
import type { Once } from '../backend/writes'
import type { BasePage } from './BasePage'
import type { Field } from './Field'

// The types of a screen's definition. Kinds (`kinds/`) create definitions; the runtime and its view read them.
// A family is the records of one service, with the screens that show them. `Name` is the union of its column names,
// which lets the compiler find a misspelt one.

/** A row of a family. `subCh` holds its child rows. Without the names of its columns, it is any row. */
export type RecordOf<Name extends string> = string extends Name ? Row : Cells<Known<Name>> & { subCh?: Row[] }

/** A function of the screen's state, called when its value is needed. */
export type Expression<Value = unknown, Name extends string = string, More = object> = (
  scope: Scope<Name> & More,
) => Value

export interface Scope<Name extends string = string> {
  ctrl: DeclaredScreen
  /** The navigation parameters. */
  params: Row
  /** The signed-in user's account row and student row; each is empty until it was read. */
  user: SysUser
  student: Student
  /** The values of the fields: the filters of a list, the input of an add form, the record of other screens. */
  record: RecordOf<Name>
  /** The row that was tapped, or whose child rows are read. */
  item: RecordOf<Name>
}

/** A screen, as declarations, their views and the rest of the runtime know it. `Main` is the type of `mainModel`. */
export type DeclaredScreen<Main extends Row = Row> = BasePage<Main>

/** A field of a screen. */
export type FormField = Field

/** A Vue component. Vue's own type would also accept a `Card`. */
export type View = abstract new (...props: never[]) => unknown

// Fields

/** "filters" holds the values that the user enters on lists and add forms, "fields" the record that was read. */
export type Group = 'filters' | 'fields'

export type Editor =
  | 'input'
  | 'textarea'
  | 'select'
  | 'date'
  | 'datetime'
  | 'time'
  | 'finder'
  | 'user_list'
  | 'finderimg'
  | 'filelist'
  /** Read-only: one line, several lines of plain text, and sanitised HTML. */
  | 'text'
  | 'paragraph'
  | 'note'

/** A column of a family's records, described once for all its screens. */
export interface Column<Name extends string = string> {
  label: string
  editor: Editor
  /** Drawn in place of the editor's usual control; its one prop is `field`. */
  control?: View
  inputType?: 'text' | 'number' | 'tel'
  /** The input takes no more characters than this. */
  typingLimit?: number
  /** A text area that holds no markup, so that details show it as it was typed. */
  isPlain?: boolean
  /** A date that starts with the present time. No screen uses this. */
  needDefault?: boolean
  /** Fixed choices, or the type of a list in the school's dictionary. */
  options?: Option[] | string
  /** Reads the choices when the screen opens. */
  optionLoader?: LoaderInfo
  /** The records that a picker offers. */
  dispLoader?: LoaderInfo
  /** Columns of the picked record that fill other fields: column of the record, name of the field. */
  fieldsMap4Finder?: Record<string, Name>
  /**
   * For a filter: its rule type and column, if they are not the default ones; false for no condition.
   * `periodWith` is the field with the other end of a period, see `fromTo`.
   */
  filter?: { ruleType?: RuleType; colName?: string; periodWith?: string } | false
  rules?: Rules
  /** For the end of a period: the field with its beginning. A form is not sent if the end comes first. */
  notBefore?: Name
  /** Marks the field with a star, although the servers accept it empty. By default only `required` fields have one. */
  star?: boolean
  isReadonly?: boolean
  /** Lets the user clear the field, for instance after a wrong choice. Filters can always be cleared. */
  isOptional?: boolean
  /** By default an add form sends all its fields, and an edit form those that can be changed. */
  sends?: 'always' | 'never'
  /** Checked even while it is hidden. Its message then shows without the field. */
  isChecked?: boolean
  /** Its rules are checked, but no message shows below it. */
  hidesMessage?: boolean
}

export type Columns<Name extends string = string> = Record<Name, Column<NoInfer<Name>>>

/** How one screen changes or extends a column of its family. */
export interface Mark<Name extends string = string> extends Partial<Column<Name>> {
  hidden?: boolean | Expression<boolean, Name>
  /**
   * For a field that depends on another choice. While this is false, the field is hidden, a new record is sent without
   * its value, and the value of a stored record is cleared.
   */
  onlyIf?: Expression<boolean, Name>
  /** Calculates the value, such as a sum. The field is then read-only. */
  computed?: Expression<unknown, Name>
  /** What the field shows in place of its value. A record that was just picked shows its name instead. */
  display?: Expression<unknown, Name, { value: Row[string] }>
}

export interface Rules {
  required?: boolean
  minlength?: number
  maxlength?: number
  min?: number
  max?: number
  pattern?: Pattern
  /** Replacements for the usual messages. */
  messages?: Partial<Record<Exclude<keyof Rules, 'messages' | 'pattern'>, string>>
}

/** The whole input must match `regex`. The error message describes the format by `words`, or is `message`. */
export type Pattern = { regex: string } & ({ words: string } | { message: string })

export type FieldInfo = Column & Mark & { name: string; namePrefix: Group }

// Reads

export interface LoaderInfo<Name extends string = string> {
  /** Without the suffix "_select". */
  service: string
  /** "select" by default. */
  queryMethod?: 'select' | 'selectOne' | 'selectByUser'
  conditionList?: ConditionInfo<Name>[]
  /** No `order` is sent without it. */
  orders?: QueryOrder<Known<Name>>[]
  group?: QueryGroup<Known<Name>>[]
  /** 10 by default; false sends no `page`. */
  pageSize?: number | false
  /** For pickers and option lists: the column that is stored, the column that is shown. */
  valueList?: [stored: string, shown?: string]
  /** False for a picker whose rows are read only once it opens. */
  defaultLoad?: boolean
  /** On a screen about one record: read each time after that record, not at the same time. */
  afterRecord?: boolean
  /** "dic" for reads of the dictionary. */
  sourceType?: 'dic'
  modle?: 'pay' | 'third'
  /** Further keys of the request, such as `relation_condition`. */
  query?: Expression<Partial<Query>, Name>
  children?: ChildrenInfo<Name> | ChildrenInfo<Name>[]
  enableExpr?: Expression<boolean, Name>
  procDataTypeExpr?: Expression<string | undefined, Name>
  /** Runs after every successful read, unless a newer one has superseded it. */
  callbackJs?: Expression<unknown, Name, { resp: Response }>
}

/**
 * Rows that are read for each row of an answer, such as the lines of an order. `item` is that row. All pages are read,
 * unless `pageSize` is set.
 */
export interface ChildrenInfo<Name extends string = string> extends Pick<
  LoaderInfo,
  'service' | 'queryMethod' | 'orders' | 'group' | 'pageSize' | 'modle' | 'query'
> {
  /** Column of the child rows, and the parent's column that it must equal: `{ order_no: 'order_no' }`. */
  by?: Record<string, Known<Name>>
  /** Further conditions. */
  where?: ConditionInfo<Name, string>[]
  /** The property of the parent row that holds the child rows; `subCh` by default. */
  into?: string
  children?: ChildrenInfo
  /** Runs when the child reads of all rows of the answer have ended, successfully or not. */
  then?: Expression<unknown, Name>
}

/**
 * A condition, or a function that returns one, is mandatory: it identifies the record or the user of the request, so
 * without its value nothing is sent. The other types of condition are left out if they have no value.
 */
export type ConditionInfo<Name extends string = string, Of extends string = Known<Name>> =
  | Condition<Of>
  | Expression<Condition<Of> | undefined, Name>
  | { optional: Expression<Condition<Of> | undefined, Name> }
  | { field: Name; colName: Of; ruleType: RuleType; periodWith?: string }
  | { is4FinderFilter: true; colName: Of; ruleType: RuleType } // takes the keyword typed into a picker

// Writes

export interface ExecutorInfo<Name extends string = string, Of extends string = Known<Name>> {
  service: string
  queryMethod: 'startProc' | 'commonAdd' | 'commonUpdate' | 'commonDelete' | 'add' | 'update' | 'delete'
  /** The columns that are sent, each from the field of its name. */
  valueList?: readonly Name[]
  /** Further columns. They override the fields; `undefined` leaves a column out. */
  values?: Expression<Row, Name>
  /** One row is written for each of these items. `values` gets it as `item`. */
  itemsExpr?: Expression<Row[], Name>
  conditionList?: ConditionInfo<Name, Of>[]
  permitConditionLess?: true
  infoType?: string
  /** The process that "startProc" starts. */
  procName?: string
  /** "startProc" resubmits the record's own process instead of starting a new one. */
  isResubmission?: boolean
  /** The key of the answer that must say "SUCCESS". By default either may, unless the other says "FAILURE". */
  successBy?: 'state' | 'resultCode'
  /** Shown after a refusal, in place of the server's message. */
  failureTip?: string
  /**
   * How to recognise a duplicate of this write, and how to find the write if its answer was lost. By default, an
   * addition with the same content is a duplicate; false allows duplicates. A change is noted in the notebook, the log
   * of pending writes, only if this is set. Set it if something must follow the change even after a lost answer.
   */
  once?: Expression<Once | false, Name>
  /** Overrides keys of the request, for servers that expect something else. */
  request?: Partial<Query>
  /** If it returns false, this write is left out. */
  enableExpr?: Expression<boolean, Name>
  depend_keys?: DependKey[]
  /** Sent within the first row, as `child_data_list`. */
  subexecutors?: ExecutorInfo<Name, string>[]
}

// Actions

/** A value that may have to be read first. A link whose screen is undefined doesn't open. */
export type Soon<Value> = Value | Promise<Value | undefined>

export interface LinkInfo<Name extends string = string> {
  url: string | Expression<Soon<string>, Name>
  /** Parameters without a value are left out. */
  paramsMap?: Expression<Row, Name>
  /** Screens to go back to first, in this order. */
  closePage?: string[]
  /** The steps of the process at which the link is refused. */
  procStepNotApproval?: number[]
}

/** "close" the screen, "reload" all of it, "drop" the tapped row from its list, or call a function with the answer. */
export type FollowUp<Name extends string = string> =
  'close' | 'reload' | 'drop' | Expression<unknown, Name, { answer: Response }>

/** "button" stands below the form, "footer" stays at the bottom, "row" is in every row of a list. */
export type Place = 'header' | 'tab' | 'filter' | 'button' | 'footer' | 'menu' | 'row'

export type Look = 'solid' | 'outline' | 'danger'

/** An action of the user. It writes, opens a screen, or calls a function. */
export interface ActionInfo<Name extends string = string> {
  label?: string | Expression<string, Name>
  /** Replaces the label in the header. */
  icon?: string
  /** Without a place the action has no button, and only code can run it, by its name. */
  place?: Place
  /**
   * Sorts the buttons of one place; 0 by default. Buttons with the same number stay in the order of declaration. The
   * place "menu" ignores `seq`, and sorts its entries by the names of their actions.
   */
  seq?: number
  /** Solid by default, but outlined in a row. A function if the look depends on the state of the screen. */
  look?: Look | Expression<Look, Name>
  hidden?: Expression<boolean, Name>
  disableExpr?: Expression<boolean, Name>
  /** The service that the user must be allowed to call. */
  permissionService?: string
  /** The fields must pass their rules first. */
  submitForm?: boolean
  /** Runs after the rules. If it returns a message, the user sees it and the action stops. */
  check?: Expression<Soon<string | undefined | false>, Name>
  /** A question that the user must confirm first. */
  confirm?: string | Expression<string | undefined, Name>

  executor?: ExecutorInfo<Name>
  /** Shown after a successful write whose answer has no message. */
  completeTip?: string
  /** The form stays open after it was stored, but can't be edited. A further tap only runs `then` again. */
  isStoredOnce?: boolean
  /** After the write has succeeded. */
  then?: FollowUp<Name> | FollowUp<Name>[]
  /** The names of actions that run afterwards, even if the write was refused. */
  postActions?: string[]

  link?: LinkInfo<Name>
  invocation?: Expression<unknown, Name>
}

// Lists

export interface ListViewInfo<Name extends string = string> {
  /** A component gets the props `row` and `screen`, and the row's buttons as its default slot. */
  card: Card<Name> | View
  /** Provides the labels and option texts of the columns on a card. */
  columns?: Columns
  /** The heading above the rows. */
  caption?: string
  /** The screen that a tapped row opens. A function returns its name, or does something else. */
  detail?: string | Expression<unknown, Name>
  /** The text for an empty list: "没有数据" by default, but nothing for the lines of a form. */
  noItems?: string
  /**
   * Hides, sorts or groups the rows read so far, only for display: paging still counts the server's rows. `isComplete`
   * is true when there are no further pages.
   */
  transform?: Expression<Row[], Name, { rows: RecordOf<Name>[]; isComplete: boolean }>
}

/** A text on a card: a column of the row, a part of one, or a function in which null reads as "". */
export type CardText<Name extends string = string> =
  Known<Name> | CardColumn<Known<Name>> | ((row: RecordOf<Name>) => unknown)

export interface CardColumn<Name extends string = string> {
  column: Name
  prefix?: string
  cut?: number
}

export interface Card<Name extends string = string> {
  /** One of the app's pictures, or the column with the path of a stored one. */
  picture?: string | { column: Name; fallback: string }
  head?: CardText<Name>
  /** A process state in its own colour, or any other value in a plain one. */
  badge?: Known<Name> | { column: Known<Name>; isPlain: true }
  /** The right text stands out. */
  second?: [left?: CardText<Name>, right?: CardText<Name>]
  /** Each line has one text, or two side by side. If it is only the name of a column, the column's label shows too. */
  lines?: (CardText<Name> | readonly [left: CardText<Name>, right: CardText<Name>])[]
  foot?: [left?: CardText<Name>, right?: CardText<Name>]
}

// The screen

/**
 * The parts of a screen, from top to bottom. "filters" shows while the filter form is open and "rows" while it is not.
 * A component gets the prop `screen`.
 */
export type Section = 'filters' | 'fields' | 'lines' | 'buttons' | 'rows' | View

/** The options that declarations of all kinds have. */
export interface Behaviour<Name extends string = string> {
  title: string | Expression<string, Name>
  /** Components, each with the prop `screen`: below the title, before and after all sections, and as the footer. */
  slots?: { head?: View; above?: View; below?: View; footer?: View }
  /**
   * The first values of fields, or functions that return them; a picker takes a record. If the value becomes known
   * later, for instance with the user's row or a lookup, it fills the field then, unless the field has a value.
   */
  prefill?: { [Column in Name]?: string | number | boolean | Expression<unknown, Name> }
  /**
   * Further reads, besides those of lists and pickers. Each is sent once, or after each read of the record if
   * `afterRecord` is set. Their rows are in `ctrl.lookups`.
   */
  lookups?: Record<string, LoaderInfo>
  /** Events that the screen listens to until it is closed. */
  on?: { [Event in keyof Events]?: Expression<unknown, Name, { payload: Events[Event] }> }
  /** Runs when the screen is closed. */
  onClose?: Expression<unknown, Name>
  /** Whether the screen reads again when the user returns to it. */
  refreshWhenViewEnter?: boolean
  canPull?: boolean
}

export interface Definition extends Behaviour {
  sections: Section[]
  /** Where the fields keep their values. */
  group: Group
  fieldInfos: FieldInfo[]
  actionInfos: Record<string, ActionInfo>
  /** The read of the record that the screen is about. */
  main?: LoaderInfo
  /** The navigation parameters are the row from the list. The screen shows it until the record is read. */
  isOpenedWithRecord?: boolean
  /** The text that replaces the screen if there is no record. */
  noRecord?: string
  /** By name: "results", or one for each tab under the tab's name. The first one shows when the screen opens. */
  lists?: Record<string, ListInfo>
  /** The tab that is selected when the screen opens, as if the user had tapped it. */
  startTab?: Expression<string | undefined>
  /** Reads all lists, not only the visible one, for tabs that show counts. */
  readsAllTabs?: boolean
  /** How the line items of a form are drawn, and the screen on which one is entered. */
  lines?: ListViewInfo & { entry: string }
}

export interface ListInfo {
  loader: LoaderInfo
  view: ListViewInfo
  /** Sent with each read, but only after the list's tab was chosen. */
  proc_data_type?: string
}
