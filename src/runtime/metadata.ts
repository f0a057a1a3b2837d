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
import type { Known } from '../backend/tables'
import type { Fact } from '../backend/Fact'
import type { FileInfo } from '../backend/files'
import type { Student, SysUser } from '../backend/users'
import type { ProcServ } from '../backend/workflow'
import type { Once } from '../backend/writes'
import type { ListStatus, PagedList } from '../ui/lists/PagedList'
import type { Screen } from '../ui/screen/Screen'
import type { ChildFacts } from './ChildFacts'
import type { OwnRows } from './OwnRows'

// The records that describe a generated screen. Kinds fill them in; the runtime and its view read them.
// `Name` is the union of a family's column names, which lets the compiler find a misspelt one.

/** A row of a family. `subCh` holds its child rows. */
export type RecordOf<Name extends string> = { [Column in Known<Name> | 'subCh']?: Row[string] }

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
  /** What the fields hold: the filters of a list, the input of an add form, the record of other screens. */
  record: RecordOf<Name>
  /** The row that was tapped, or whose child rows are read. */
  item: RecordOf<Name>
}

/** What a declaration, its views and the runtime's parts may use of a screen. `BasePage` implements it. */
export interface DeclaredScreen extends Screen {
  readonly definition: Definition
  readonly actionInfos: Record<string, ActionInfo>
  /** What the fields hold: `filters` on lists and add forms, `mainModel` on other screens. */
  readonly record: Row
  /** What the user types on lists and add forms. */
  filters: Row
  /** The record that a detail or edit screen is about. */
  mainModel: Row
  /** Whether a read has brought the record. Until then `mainModel` may hold the row that opened the screen. */
  isRecordRead: boolean
  /** How the read of the record stands. */
  recordStatus: ListStatus
  /** The row that was tapped last. */
  currentItem: Row
  /** The rows of each lookup, once it was answered. */
  lookups: Record<string, Row[] | undefined>
  /** Reads one of them again. */
  loadLookup(name: string): Promise<void>
  /** The signed-in user's rows, as expressions see them. */
  ownRows: OwnRows
  /** The line items that a form has gathered; undefined until the first one. */
  lines?: Row[]
  /** How the user's process stands, and whether he may decide. */
  procServ: ProcServ

  lists: Record<string, PagedList>
  /** The list on show, and its name: its tab's, or "results". */
  readonly list?: PagedList
  listName: string
  /** The `proc_data_type` of its tab, once one was chosen. */
  proc_data_type?: string
  /** Whether the filter form is open. */
  showFilter: boolean
  /** The child rows of a record or of a list's rows, each with how their read stands. */
  children: ChildFacts
  showTab(name: string): void
  toggleFilters(): Promise<void>
  /** What the user has narrowed the list on show by. */
  readonly filtersInForce: FormField[]

  fields: FormField[]
  field(name: string): FormField
  /** The values of these fields as they travel, without those that are not sent. */
  valuesOf(names: readonly string[]): Row
  /** Shows what is wrong with the form; true when nothing is. */
  check(): boolean
  /** How often the user has tried to send the form. From the first try on, its mistakes show. */
  submissions: number
  readonly isFormLocked: boolean
  resetFields(): void
  addLine(line: Row): void
  removeLine(line: Row): void

  /** Reads again what is shown, and keeps the user's place in a list. */
  refreshPage(): Promise<void>
  /** Reads again from the first page, as a pull does. */
  refreshLoaders(): Promise<void>
  /** Empties a list and reads it anew, as a search or a tab does. */
  refreshLoader(name?: string): Promise<void>
  onActionClick(name: string, item?: Row): Promise<void>
  openLink(screen: string, params?: Row): Promise<void>
  leaveFor(screen: string, params: Row): Promise<void>
  openRow(item: Row): Promise<void>
  /** Calls an expression with this screen's scope; a text stands for itself. What it throws is the caller's. */
  evaluate<Value, More extends object>(
    expression: Expression<Value, string, More> | (Value & string) | undefined,
    more?: NoInfer<More> & { item?: Row },
  ): Value | undefined
}

/** What they may use of a field. `Field` implements it. */
export interface FormField {
  readonly ctrl: DeclaredScreen
  readonly info: FieldInfo
  value: Row[string]
  /** The value as the servers write it. */
  readonly serviceValue: unknown
  readonly options: Option[]
  readonly files: FileInfo[]
  readonly hasFiles: boolean
  /** The read of a file group, for a field of the editor "filelist". */
  readonly group?: Fact<FileInfo[]>
  readonly isHidden: boolean
  readonly isReadonly: boolean
  /** What is wrong with the value; the empty text when nothing is. */
  readonly message: string
  /** The user has been in it, so that its mistake shows. */
  isTouched: boolean
  /** What the form has filled in by itself. */
  firstValue?: unknown
  /** What the user reads in place of the value, and the same as one line. */
  getDispValue(): unknown
  readonly text: string
  /** Reads the choices again if they are missing. False without an answer. */
  askOptions(): Promise<boolean>
  /** Shows what was just uploaded. */
  addFiles(files: FileInfo[]): void
  /** Forgets a file that was deleted on the server. */
  dropFile(file: FileInfo): void
  /** The record that a picker chose. */
  getObjectValue(): Row | undefined
  setObjectValue(picked: Row | undefined): void
  clear(): void
  onFieldValueChange(): Promise<void>
}

/** A Vue component. (Vue's own type would let any card pass for one.) */
export type View = abstract new (...props: never[]) => unknown

// Fields

/** "filters" holds what the user types on lists and add forms, "fields" the record that was read. */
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
  /** Read-only: one line, several lines of plain text, and cleaned markup. */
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
  /** A date that starts with the present time. */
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
   * Where it is a filter: its rule type and column, if they are not the usual ones; false for no condition.
   * `periodWith` is the field of a period's other end, see `fromTo`.
   */
  filter?: { ruleType?: RuleType; colName?: string; periodWith?: string } | false
  rules?: Rules
  /** A star for a field that the servers take empty all the same. `required` brings one by itself. */
  star?: boolean
  isReadonly?: boolean
  /** Who was picked by mistake can be taken out again. In a filter every choice can. */
  isOptional?: boolean
  /** By default an add form sends all its fields, and an edit form those that can be changed. */
  sends?: 'always' | 'never'
  /** Checked even while it is hidden; its message then stands alone. */
  isChecked?: boolean
  /** Its rules stop the form, but no message stands under it. */
  hidesMessage?: boolean
}

export type Columns<Name extends string = string> = Record<Name, Column<NoInfer<Name>>>

/** What a screen says about one of its fields, beyond or against the family's column. */
export interface Mark<Name extends string = string> extends Partial<Column<Name>> {
  hidden?: boolean | Expression<boolean, Name>
  /** What a choice rules out is neither shown nor kept: a new record goes without, and a stored one is emptied of it. */
  onlyIf?: Expression<boolean, Name>
  /** The value is worked out, such as a sum, and can't be typed. */
  computed?: Expression<unknown, Name>
  /** What the user reads in place of the value, which stays as it is. Who has just picked a record reads its name. */
  display?: Expression<unknown, Name, { value: Row[string] }>
}

export interface Rules {
  required?: boolean
  minlength?: number
  maxlength?: number
  min?: number
  max?: number
  pattern?: Pattern
  /** What the user reads instead of the usual message. */
  messages?: Partial<Record<Exclude<keyof Rules, 'messages' | 'pattern'>, string>>
}

/** The whole input must match. The user reads what is expected, in words, or a message of the field's own. */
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
  /** On a screen about one record: read each time after that record, not beside it. */
  afterRecord?: boolean
  /** "dic" for reads of the dictionary. */
  sourceType?: 'dic'
  modle?: 'pay' | 'third'
  /** Further keys of the request, such as `relation_condition`. */
  query?: Expression<Partial<Query>, Name>
  children?: ChildrenInfo<Name> | ChildrenInfo<Name>[]
  enableExpr?: Expression<boolean, Name>
  procDataTypeExpr?: Expression<string | undefined, Name>
  /** Runs after every answer that was taken. */
  callbackJs?: Expression<unknown, Name, { resp: Response }>
}

/** Rows that are read for each row of an answer, such as the lines of an order. `item` is that row. */
export interface ChildrenInfo<Name extends string = string> extends Pick<
  LoaderInfo,
  'service' | 'queryMethod' | 'orders' | 'group' | 'pageSize' | 'modle' | 'query'
> {
  /** Column of the child rows, and the parent's column that it must equal: `{ order_no: 'order_no' }`. */
  by?: Record<string, Known<Name>>
  /** Further conditions. */
  where?: ConditionInfo<Name, string>[]
  /** The member of the parent row that takes them; `subCh` by default. */
  into?: string
  children?: ChildrenInfo
  /** Runs when the child reads of all rows of the answer have ended, answered or not. */
  then?: Expression<unknown, Name>
}

/**
 * A condition or a function that gives one is mandatory: it names the record or the user that the request is
 * about, so without its value nothing is sent. The other forms are left out while they have no value.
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
  /** Further columns. They win over the fields; `undefined` leaves a column out. */
  values?: Expression<Row, Name>
  /** One row is written for each of these, which `values` knows as `item`. */
  itemsExpr?: Expression<Row[], Name>
  conditionList?: ConditionInfo<Name, Of>[]
  permitConditionLess?: true
  infoType?: string
  /** The process that "startProc" starts. */
  procName?: string
  /** "startProc" hands the record's own process in again. */
  isResubmission?: boolean
  /** The key of the answer that must say "SUCCESS". By default either may, unless the other says "FAILURE". */
  successBy?: 'state' | 'resultCode'
  /** What the user reads after a refusal, where a screen has its own words. */
  failureTip?: string
  /**
   * What a person would call the same addition, and how a lost one is found, where the whole content says it badly.
   * A change is only remembered with it, for what has to follow although its answer was lost. False for an addition
   * that may be repeated.
   */
  once?: Expression<Once | false, Name>
  /** Keys of the request that a server wants otherwise. */
  request?: Partial<Query>
  /** False leaves this write out. */
  enableExpr?: Expression<boolean, Name>
  depend_keys?: DependKey[]
  /** Sent within the first row, as `child_data_list`. */
  subexecutors?: ExecutorInfo<Name, string>[]
}

// Actions

/** What may have to be asked for first. Without it nothing opens. */
export type Soon<Value> = Value | Promise<Value | undefined>

export interface LinkInfo<Name extends string = string> {
  url: string | Expression<Soon<string>, Name>
  /** Parameters without a value are left out. */
  paramsMap?: Expression<Row, Name>
  /** Screens to go back to first, in turn. */
  closePage?: string[]
  /** The steps of the process at which the link is refused. */
  procStepNotApproval?: number[]
}

/** "close" the screen, "reload" all of it, "drop" the tapped row from its list, or anything with the write's answer. */
export type FollowUp<Name extends string = string> =
  'close' | 'reload' | 'drop' | Expression<unknown, Name, { answer: Response }>

/** "button" stands below the form, "footer" stays at the bottom, "row" is in every row of a list. */
export type Place = 'header' | 'tab' | 'filter' | 'button' | 'footer' | 'menu' | 'row'

export type Look = 'solid' | 'outline' | 'danger'

/** Whatever a person can set off. It writes, opens a screen, or calls a function. */
export interface ActionInfo<Name extends string = string> {
  label?: string | Expression<string, Name>
  /** In the header it stands in place of the label. */
  icon?: string
  /** Without one the action has no control, and is run by name. */
  place?: Place
  /** Controls of one place stand in this order, 0 by default, and otherwise as declared. */
  seq?: number
  /** Solid by default, but outlined in a row. A function where the main button changes with the state. */
  look?: Look | Expression<Look, Name>
  hidden?: Expression<boolean, Name>
  disableExpr?: Expression<boolean, Name>
  /** The service that the user must be allowed to call. */
  permissionService?: string
  /** The fields must pass their rules first. */
  submitForm?: boolean
  /** After the rules: a message, which is shown and stops the action, or nothing. */
  check?: Expression<Soon<string | undefined | false>, Name>
  /** A question that the user must answer first. */
  confirm?: string | Expression<string | undefined, Name>

  executor?: ExecutorInfo<Name>
  /** What the user reads after a successful write whose answer has no message. */
  completeTip?: string
  /** For a form that stays open, locked, with what was stored. A further tap only runs `then` again. */
  isStoredOnce?: boolean
  /** After the write has succeeded. */
  then?: FollowUp<Name> | FollowUp<Name>[]
  /** Actions by name that follow, also after a refused write. */
  postActions?: string[]

  link?: LinkInfo<Name>
  invocation?: Expression<unknown, Name>
}

// Lists

export interface ListViewInfo<Name extends string = string> {
  /** A component gets the props `row` and `screen`, and the row's buttons as its default slot. */
  card: Card<Name> | View
  /** Gives a card the labels and option words of its columns. */
  columns?: Columns
  /** Stands above the rows. */
  caption?: string
  /** The screen that a tapped row opens. A function gives its name, or does something else. */
  detail?: string | Expression<unknown, Name>
  /** Stands in place of an empty list: "没有数据" unless said, but nothing for the lines of a form. */
  noItems?: string
  /**
   * Hides, sorts or groups all rows read so far, for the view alone: paging goes by the server's rows. They are
   * complete when no further page will come.
   */
  transform?: Expression<Row[], Name, { rows: RecordOf<Name>[]; isComplete: boolean }>
}

/** What a card shows of its row: a column, a part of one, or a function in which null reads as "". */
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
  /** A process state in its colour, or anything else in a plain one. */
  badge?: Known<Name> | { column: Known<Name>; isPlain: true }
  /** The right text stands out. */
  second?: [left?: CardText<Name>, right?: CardText<Name>]
  /** One text to a line, or two side by side. A column that is only named brings its label. */
  lines?: (CardText<Name> | readonly [left: CardText<Name>, right: CardText<Name>])[]
  foot?: [left?: CardText<Name>, right?: CardText<Name>]
}

// The screen

/**
 * What a screen shows, from the top. "filters" shows while the filter form is open and "rows" while it is not.
 * A component gets the prop `screen`.
 */
export type Section = 'filters' | 'fields' | 'lines' | 'buttons' | 'rows' | View

/** What any declaration may say, whatever its kind. */
export interface Behaviour<Name extends string = string> {
  title: string | Expression<string, Name>
  /** Components, each with the prop `screen`: in the header below the title, before and after all sections, as footer. */
  slots?: { head?: View; above?: View; below?: View; footer?: View }
  /**
   * First values, as they stand or as functions; a picker takes a record. A function whose value comes later,
   * with the user's row or a lookup, fills its field then if that is still empty.
   */
  prefill?: { [Column in Name]?: string | number | boolean | Expression<unknown, Name> }
  /** Reads that neither a list nor a picker owns, sent once. Their rows stand in `ctrl.lookups`. */
  lookups?: Record<string, LoaderInfo>
  /** Events that the screen listens to while it lives. */
  on?: { [Event in keyof Events]?: Expression<unknown, Name, { payload: Events[Event] }> }
  /** When the screen has left the stack. */
  onClose?: Expression<unknown, Name>
  /** Whether it reads again on the way back to it. */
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
  /** The parameters are the record as its list has it, and show until it was read. */
  isOpenedWithRecord?: boolean
  /** Stands in place of the screen when there is no record. */
  noRecord?: string
  /** By name: "results", or one for each tab under the tab's name. The first shows at the start. */
  lists?: Record<string, ListInfo>
  /** The tab that is chosen from the start, as if it had been tapped. */
  startTab?: Expression<string | undefined>
  /** All lists are read, not only the one on show, as tabs with counts need it. */
  readsAllTabs?: boolean
  /** How the line items of a form are drawn, and the screen on which one is entered. */
  lines?: ListViewInfo & { entry: string }
}

export interface ListInfo {
  loader: LoaderInfo
  view: ListViewInfo
  /** Sent as `proc_data_type` once its tab was chosen. */
  proc_data_type?: string
}
