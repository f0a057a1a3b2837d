import { reactive } from 'vue'
import { says, type Response, type Row } from '../backend/records'
import type { Services } from '../backend/services'
import type { SysUser } from '../backend/users'
import { ProcServ } from '../backend/workflow'
import { PagedList, type ListStatus } from '../ui/PagedList'
import { Screen, type NavParams } from '../ui/Screen'
import { onActionClick, withValue } from './actions'
import { Field } from './Field'
import { buildLoadQuery, isEnabled, readChildren } from './loading'
import type { Definition, Expression, Group, LoaderInfo } from './metadata'

/** A screen that runs what its definition says. What it does in detail stands in the files beside it. */
export class BasePage extends Screen {
  /** What the user types on lists and forms. */
  filters: Row = {}
  /** The record that a detail or edit screen is about. */
  mainModel: Row = {}
  recordStatus: ListStatus = 'list'
  /** The row that was tapped last. */
  currentItem: Row = {}

  fieldMap: Record<string, Field>
  lists: Record<string, PagedList>
  procServ = new ProcServ(this.app)

  /** Which tab is highlighted, whether the filter form is open, and which kind of rows the tab asked for. */
  rtMap: { currentTabSeq: number; showFilter: boolean; proc_data_type?: string; list: string } = {
    currentTabSeq: 0,
    showFilter: false,
    list: 'results',
  }
  /** Forms whose mistakes show, since somebody tried to send them. */
  submitted: Partial<Record<Group, boolean>> = {}
  private hasLoadInitData = false

  constructor(
    app: Services,
    navParams: NavParams | undefined,
    readonly definition: Definition,
  ) {
    super(app, navParams)
    this.fieldMap = Object.fromEntries(
      definition.fieldInfos.map((info) => [info.name, new Field(this, info)]),
    )
    this.lists = Object.fromEntries(
      Object.entries(this.loaders)
        .filter(([, loader]) => loader.semantics === 'list')
        .map(([name, loader]) => [name, this.listOf(loader)]),
    )
  }

  private listOf(loader: LoaderInfo): PagedList {
    const list = new PagedList((pageNo, pages) => this.read(loader, pageNo, pages))
    list.onAnswer = (answer) => this.onAnswer(loader, answer)
    return list
  }

  get loaders() {
    return this.definition.loaders
  }

  get actionInfos() {
    return this.definition.actionInfos
  }

  override ionViewDidLoad() {
    if (this.definition.isOpenedWithRecord) this.mainModel = { ...this.navParams.data }
    this.extendInit()
  }

  override ionViewWillEnter() {
    const isFirst = !this.hasLoadInitData
    if (!isFirst && !this.definition.refreshWhenViewEnter) return
    this.hasLoadInitData = true
    void this.load(isFirst, (list) => list.reread())
  }

  override ionViewWillLeave() {
    this.navParams.get('previousPage')?.onNavBack?.()
  }

  /** Fills fields before the first load, and again where the user's account was still on its way. */
  protected extendInit() {
    this.prefill()
    if (!this.app.users.user) void this.app.users.getSysUserInfo().then(() => this.prefill())
  }

  private prefill() {
    for (const [name, value] of Object.entries(this.evaluate(this.definition.prefill) ?? {})) {
      const field = this.fieldMap[name]
      if (!field || field.value) continue
      if (field.info.editor === 'finder') field.setObjectValue(value)
      else field.value = value
    }
  }

  /** Everything from the first page. */
  async refreshLoaders(): Promise<void> {
    await this.load(false, (list) => list.refresh())
  }

  async refreshLoader(name: string): Promise<void> {
    this.rtMap.showFilter = false
    await this.lists[name]?.refresh({ isOther: true })
  }

  /** What pickers offer is read once. */
  private async load(isFirst: boolean, fill: (list: PagedList) => Promise<unknown>) {
    const reads = Object.entries(this.loaders).map(([name, loader]) => {
      const list = this.lists[name]
      if (list) return fill(list)
      if (loader.semantics === 'detail') return this.loadRecord(loader)
      return isFirst && this.read(loader)
    })
    await Promise.all([this.loadProcess(), ...reads])
  }

  /** Whether the user may decide, and where the process stands. */
  private async loadProcess() {
    const { proc_instance_no, biz_no = '' } = this.navParams.data
    if (!proc_instance_no) return
    Object.assign(this.procServ, { proc_instance_no, biz_no })
    await this.procServ.loadProcIsReadOrWrite()
  }

  private async loadRecord(loader: LoaderInfo) {
    const isWanted = this.asking('record')
    this.recordStatus = 'loading'
    const answer = await this.read(loader)
    if (!isWanted()) return
    const isRead = answer && !says(answer, 'FAILURE')
    this.recordStatus = isRead ? 'list' : 'catch'
    if (!isRead) return
    if (answer.data?.[0]) this.mainModel = answer.data[0]
    for (const field of Object.values(this.fieldMap)) void field.onFieldValueChange()
    this.onAnswer(loader, answer)
  }

  /** Without an answer, or without what the rows are known by, it gives nothing. */
  private async read(loader: LoaderInfo, pageNo = 1, pages = 1): Promise<Response | undefined> {
    if (!isEnabled(this, loader)) return {}
    const build = () => buildLoadQuery(this, loader, pageNo, pages)
    let query = build()
    if (!query && !this.app.users.user) {
      await this.app.users.getSysUserInfo() // for his own rows, somebody has to be known
      query = build()
    }
    return query && this.api.select(query)
  }

  private onAnswer({ callbackJs, children }: LoaderInfo, resp: Response) {
    this.evaluate(callbackJs, { resp })
    if (children) for (const row of resp.data ?? []) void readChildren(this, children, reactive(row))
  }

  /** Runs an action; one in a row is about that row. */
  async onActionClick(name: string, item = this.currentItem): Promise<void> {
    this.currentItem = item
    const action = this.actionInfos[name]
    if (action) await onActionClick(this, action)
  }

  /** Shows what is wrong with a form; true when nothing is. */
  check(group: Group): boolean {
    this.submitted[group] = true
    return Object.values(this.fieldMap).every((field) => field.info.namePrefix !== group || !field.message)
  }

  /** Empties a form, but for what it began with. */
  resetFields(group: Group) {
    for (const field of Object.values(this.fieldMap)) if (field.info.namePrefix === group) field.clear()
    this.prefill()
  }

  async openLink(screen: string, params: Row = {}): Promise<void> {
    await this.api.nativeOpenPage(screen, { ...params, previousPage: this })
  }

  /** Makes way for another screen. Without anything to show there, this one just closes. */
  async leaveFor(screen: string, params: Row): Promise<void> {
    const given = withValue(params)
    await (Object.keys(given).length ? this.giveWayTo(screen, given) : this.close())
  }

  async openRow(listName: string, item: Row): Promise<void> {
    this.currentItem = item
    const { detailPage } = this.definition.listViewInfos[listName]!
    const screen = await this.evaluate(detailPage)
    if (typeof screen === 'string') await this.openLink(screen, item)
  }

  /** Works an expression out on behalf of this screen. One that fails gives no value; a text stands for itself. */
  evaluate<Value, Names extends object>(
    expression: Expression<Value, Names> | (Value & string) | undefined,
    ...[names]: object extends Names ? [names?: Names] : [names: Names]
  ): Value | undefined {
    if (typeof expression === 'string') return expression
    try {
      const user: SysUser = this.app.users.user ?? {}
      return expression?.({ ctrl: this, user, item: this.currentItem, ...(names as Names) })
    } catch (error) {
      console.warn(`${this.definition.title}: an expression gave no value:`, String(error))
      return undefined
    }
  }
}
