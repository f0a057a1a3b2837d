import { reactive } from 'vue'
import type { Events } from '../backend/events'
import { isSameText, textOf, type Response, type Row } from '../backend/records'
import type { Services } from '../backend/services'
import type { ParamsOf } from '../backend/stage'
import { ProcServ } from '../backend/workflow'
import { PagedList, type ListStatus } from '../ui/lists/PagedList'
import { Screen, type NavParams } from '../ui/screen/Screen'
import { ActionRunner, withValue } from './actions'
import { ChildFacts } from './ChildFacts'
import { Field } from './Field'
import { loadChildren, loadData } from './loading'
import type { Definition, Expression, LoaderInfo, Scope } from './metadata'
import { OwnRows } from './OwnRows'
import { fill, prefill } from './prefill'

/** A screen that is built from a definition. Reads, writes, actions and pickers are in the files beside this one. */
export class BasePage<Main extends Row = Row> extends Screen {
  /** The values that the user enters on lists and add forms. */
  filters: Row = {}
  /** The record that a detail or edit screen is about. */
  mainModel = {} as Main
  /** The status of the record's read. */
  recordStatus: ListStatus = 'list'
  /** Whether the record was read. Until then `mainModel` may hold the row that opened the screen. */
  isRecordRead = false
  /** The row that was tapped last. */
  currentItem: Row = {}
  /** The rows of each lookup, once it was answered. */
  lookups: Record<string, Row[] | undefined> = {}
  /** The name of the visible list: that of its tab, or "results". */
  listName: string
  /** The `proc_data_type` of the visible list's tab, once a tab was chosen. */
  proc_data_type?: string = undefined
  /** Whether the filter form is open. */
  showFilter = false
  /** The line items that a form has collected; undefined until the first one. */
  lines?: Row[] = undefined
  /** How often the user has tried to submit the form. Error messages show from the first try on. */
  submissions = 0

  fields: Field[]
  lists: Record<string, PagedList> = {}
  /** The reads of the child rows of a record, or of a list's rows. */
  children = new ChildFacts()
  /** The process of the record: its current step, and whether the user may decide it. */
  procServ = new ProcServ(this.app)
  /** The signed-in user's rows, as expressions see them. */
  ownRows = new OwnRows(this.app.users)
  private runner = new ActionRunner(this)
  private hasEntered = false
  /**
   * The filters when the filter form was opened, or when the rows were last read. If they have changed since, closing
   * the form reads the list again.
   */
  private filtersBefore: Row = {}

  constructor(
    app: Services,
    navParams: NavParams | undefined,
    readonly definition: Definition,
  ) {
    super(app, navParams)
    this.fields = definition.fieldInfos.map((info) => new Field(this, info))
    for (const [name, { loader }] of Object.entries(definition.lists ?? {})) {
      const list = new PagedList((pageNo, pages) => loadData(this, loader, { pageNo, pages, tells: true }))
      list.onAnswer = (answer, rows) => this.onAnswer(loader, answer, rows)
      this.lists[name] = list
    }
    this.listName = Object.keys(this.lists)[0] ?? ''
  }

  get actionInfos() {
    return this.definition.actionInfos
  }

  /** The visible list. */
  get list(): PagedList | undefined {
    return this.lists[this.listName]
  }

  // Life cycle

  /** Sends the first reads before the view is drawn, so that they run during the opening animation. */
  override ionViewDidLoad() {
    const { isOpenedWithRecord, on = {}, onClose, startTab } = this.definition
    if (isOpenedWithRecord) {
      const { previousPage: _, ...row } = this.navParams.data
      this.mainModel = row as Main
    }
    for (const [event, react] of Object.entries(on) as [keyof Events, Expression<unknown, string, Row>][]) {
      this.subscribe(event, (payload) => this.evaluate(react, { payload }))
    }
    this.askForMissing()
    this.atEnd(prefill(this))
    this.atEnd(() => this.evaluate(onClose))
    const tab = this.evaluate(startTab)
    if (tab && this.lists[tab]) this.showTab(tab)
    this.extendInit()
    void this.loadProcess(this.navParams.data)
    void this.load((list) => list.refresh())
  }

  /** Reads permissions and dictionary again if their reads at app start failed. Sends nothing if they are known. */
  private askForMissing() {
    const { dictionary, permissions } = this.app
    if (Object.values(this.actionInfos).some((action) => action.permissionService))
      void permissions.servicePermissions.known()
    const onCards = Object.values(this.definition.lists ?? {}).flatMap(({ view }) =>
      Object.values(view.columns ?? {}),
    )
    const columns = [...this.fields.map(({ info }) => info), ...onCards]
    if (columns.some(({ options }) => typeof options === 'string')) void dictionary.lists.known()
  }

  /** A hook for subclasses. Runs after the prefill and before the first reads. */
  protected extendInit() {}

  override ionViewWillEnter() {
    if (this.hasEntered && this.definition.refreshWhenViewEnter) void this.refreshPage()
    this.hasEntered = true
  }

  // Reads

  /** Reads everything on the screen again, and keeps the scroll position of a list. */
  async refreshPage(): Promise<void> {
    await Promise.all([this.loadProcess(this.procServ), this.load((list) => list.reread())])
  }

  /** Reads again from the first page (pull-to-refresh). Also reads the process: a colleague may have moved it on. */
  async refreshLoaders(): Promise<void> {
    this.showFilter = false
    this.askForMissing()
    await Promise.all([this.loadProcess(this.procServ), this.load((list) => list.refresh())])
  }

  /** Empties a list and reads it again, as a search or a change of tab does. */
  async refreshLoader(name = this.listName): Promise<void> {
    this.showFilter = false
    await this.lists[name]!.refresh({ isOther: true })
  }

  /** Switches to a tab's list without reading it. */
  showTab(name: string) {
    const { proc_data_type } = this.definition.lists![name]!
    Object.assign(this, { listName: name, proc_data_type, showFilter: false })
  }

  /** Reads one lookup again. */
  async loadLookup(name: string): Promise<void> {
    const loader = this.definition.lookups![name]!
    const isWanted = this.asking(`lookup ${name}`)
    const answer = await loadData(this, loader)
    if (!answer || !isWanted()) return
    this.lookups[name] = answer.data ?? []
    this.onAnswer(loader, answer, this.lookups[name])
  }

  /** True for an edit form that has its record. Reading the record again would overwrite the user's input. */
  private get isEdited(): boolean {
    const hasForm = Object.values(this.actionInfos).some(({ submitForm }) => submitForm)
    return hasForm && this.definition.group === 'fields' && this.isRecordRead
  }

  private async load(read: (list: PagedList) => Promise<unknown>) {
    const { main, lists = {}, lookups = {}, readsAllTabs } = this.definition
    const shown = readsAllTabs
      ? Object.keys(lists)
      : Object.keys(lists).filter((name) => name === this.listName)
    const readLists = (afterRecord: boolean) =>
      shown
        .filter((name) => !!lists[name]!.loader.afterRecord === afterRecord)
        .map((name) => read(this.lists[name]!))
    // A lookup that doesn't depend on the record is read only once, or again if it got no answer.
    const readLookups = (afterRecord: boolean) =>
      Object.keys(lookups)
        .filter((name) => !!lookups[name]!.afterRecord === afterRecord)
        .filter((name) => afterRecord || !this.lookups[name])
        .map((name) => this.loadLookup(name))

    this.filtersBefore = { ...this.filters } // if the filter form is open, the list is now read with its values
    const record = this.isEdited || (main && this.loadRecord(main))
    const beside = [...readLists(false), ...readLookups(false)]
    if (await record) await Promise.all([...readLists(true), ...readLookups(true)])
    await Promise.all(beside)
  }

  /** Resolves to false if the read failed or was superseded by a newer one. */
  private async loadRecord(loader: LoaderInfo): Promise<boolean> {
    const isWanted = this.asking('record')
    this.recordStatus = 'loading'
    const answer = await loadData(this, loader, { tells: true })
    if (!isWanted()) return false
    this.recordStatus = answer ? 'list' : 'catch'
    const [row] = answer?.data ?? []
    if (row) {
      // The old child rows stay visible until the new ones arrive.
      this.mainModel = (this.mainModel.subCh ? { ...row, subCh: this.mainModel.subCh } : row) as Main
      this.isRecordRead = true
      if (this.learnsProcessFrom(row)) void this.loadProcess(row)
    }
    // Reads the files even if the record's read failed: the row that opened the screen has their group numbers too.
    for (const field of this.fields) void field.onFieldValueChange()
    if (!answer) return false
    this.onAnswer(loader, answer, row ? [this.mainModel] : [])
    return true
  }

  /**
   * Returns true if the parameters lack the record's `biz_no`, or both process numbers on a form that was opened by
   * `id`.
   */
  private learnsProcessFrom(row: Row): boolean {
    const { proc_instance_no, biz_no } = this.procServ
    if (proc_instance_no) return !biz_no && !!row.biz_no && isSameText(row.proc_instance_no, proc_instance_no)
    return Object.values(this.actionInfos).some(({ executor }) => executor?.isResubmission)
  }

  /** Reads the current step of the process, and whether the user may decide it. */
  private async loadProcess({ proc_instance_no, biz_no }: Row) {
    if (!proc_instance_no) return
    Object.assign(this.procServ, { proc_instance_no, biz_no: biz_no ?? '' })
    await this.procServ.loadProcIsReadOrWrite()
  }

  private onAnswer({ callbackJs, children = [] }: LoaderInfo, resp: Response, rows: Row[]) {
    const watched = rows.map((row) => reactive(row))
    for (const info of [children].flat()) void loadChildren(this, info, watched)
    this.evaluate(callbackJs, { resp })
  }

  // Fields

  /** The values of the fields: `filters` on lists and add forms, `mainModel` on other screens. */
  get record(): Row {
    return this.definition.group === 'filters' ? this.filters : this.mainModel
  }

  field(name: string): Field {
    const field = this.fields.find(({ info }) => info.name === name)
    if (!field) throw new Error(`no field "${name}"`)
    return field
  }

  /** Returns the values of these fields as the server expects them, without those that are not sent. */
  valuesOf(names: readonly string[]): Row {
    const sent = names.map((name) => this.field(name)).filter(({ info }) => info.sends !== 'never')
    return Object.fromEntries(sent.map(({ info, serviceValue }) => [info.name, serviceValue]))
  }

  /** Shows the error messages of the form. Returns true if there are none. */
  check(): boolean {
    this.submissions++
    return this.fields.every(({ message }) => !message)
  }

  get isFormLocked(): boolean {
    return this.runner.isFormLocked
  }

  /** Resets the form to its first values. Hidden and read-only fields stay: the user could not fill them in again. */
  resetFields() {
    for (const field of this.fields.filter(({ isHidden, isReadonly }) => !isHidden && !isReadonly)) {
      field.clear()
      fill(field)
    }
  }

  addLine(line: Row) {
    this.lines = [...(this.lines ?? []), line]
  }

  removeLine(line: Row) {
    this.lines = this.lines?.filter((other) => other !== line)
  }

  // Filters

  /** Opens or closes the filter form. If the user has changed a filter, closing the form searches. */
  async toggleFilters(): Promise<void> {
    const isSame = ({ info, value }: Field) => isSameText(value, this.filtersBefore[info.name])
    if (this.showFilter && !this.fields.every(isSame)) return this.refreshLoader()
    this.filtersBefore = { ...this.filters }
    this.showFilter = !this.showFilter
  }

  /** The filters that the user has set for the visible list. */
  get filtersInForce(): Field[] {
    const { conditionList = [] } = this.definition.lists?.[this.listName]?.loader ?? {}
    const asked = conditionList.map((info) => 'field' in info && info.field)
    return this.fields.filter(
      (field) =>
        textOf(field.value) && !field.isHidden && !field.isReadonly && asked.includes(field.info.name),
    )
  }

  // Actions and links

  /** Runs an action, as a tap on its button does. `item` is the row that contains the button, if any. */
  onActionClick(name: string, item?: Row): Promise<void> {
    if (item) this.currentItem = item
    return this.runner.run(name, item)
  }

  async openLink<Name extends string>(screen: Name, params = {} as ParamsOf<Name>): Promise<void> {
    await this.api.nativeOpenPage<string>(screen, { ...params, previousPage: this })
  }

  /** Replaces this screen with another one. If no parameter has a value, it only closes this one. */
  async leaveFor<Name extends string>(screen: Name, params: ParamsOf<Name>): Promise<void> {
    const given = withValue(params)
    await (Object.keys(given).length ? this.giveWayTo<string>(screen, given) : this.close())
  }

  /** Handles a tap on a row of the visible list. */
  async openRow(item: Row): Promise<void> {
    this.currentItem = item
    const screen = await this.evaluate(this.definition.lists![this.listName]!.view.detail)
    if (typeof screen === 'string') await this.openLink(screen, item)
  }

  /** Calls an expression with this screen's scope, and doesn't catch its errors. Returns any other value as it is. */
  evaluate<Value, More extends object>(
    expression: Expression<Value, string, More> | (Value & string) | undefined,
    more?: NoInfer<More> & { item?: Row },
  ): Value | undefined {
    if (typeof expression !== 'function') return expression
    const { ownRows } = this
    const scope: Scope = {
      ctrl: this,
      params: this.navParams.data,
      get user() {
        return ownRows.user
      },
      get student() {
        return ownRows.student
      },
      record: this.record,
      item: this.currentItem,
    }
    return expression(Object.assign(scope, more, { item: more?.item ?? scope.item }) as Scope & More)
  }
}
