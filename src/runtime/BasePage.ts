import type { Row } from '../backend/records'
import type { Services } from '../backend/services'
import type { SysUser } from '../backend/users'
import { ProcServ, businessService } from '../backend/workflow'
import { PagedList, type ListStatus } from '../ui/PagedList'
import { Screen, type NavParams } from '../ui/Screen'
import { onActionClick, withValue } from './actions'
import { Field } from './Field'
import { buildLoadQuery } from './loading'
import type { Definition, Expression, Group, LoaderInfo } from './metadata'
import { labelOf, searchCandidates } from './pickers'

/** A screen that runs what its definition says. What it does in detail stands in the files beside it. */
export class BasePage extends Screen {
  /** What the user types on lists and forms. */
  filters: Row = {}
  /** The record that a detail or edit screen is about. */
  mainModel: Row = {}
  recordStatus: ListStatus = 'list'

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
        .map(([name, loader]) => [name, new PagedList((pageNo) => this.read(loader, pageNo))]),
    )
  }

  get loaders() {
    return this.definition.loaders
  }

  get actionInfos() {
    return this.definition.actionInfos
  }

  override ionViewDidLoad() {
    this.extendInit()
  }

  override ionViewWillEnter() {
    if (this.hasLoadInitData && !this.definition.refreshWhenViewEnter) return
    const isFirst = !this.hasLoadInitData
    this.hasLoadInitData = true
    void this.loadInitData(isFirst)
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

  private async loadInitData(isFirst: boolean) {
    const first = Object.values(this.loaders).filter(({ defaultLoad = true, semantics }) => {
      return defaultLoad && (isFirst || semantics !== 'fieldDisp')
    })
    await Promise.all([this.loadProcess(), ...first.map((loader) => this.load(loader))])
  }

  /** Whether the user may decide, and where the process stands. */
  private async loadProcess() {
    const { proc_instance_no, biz_no = '' } = this.navParams.data
    if (!proc_instance_no) return
    Object.assign(this.procServ, { proc_instance_no, biz_no })
    await this.procServ.loadProcIsReadOrWrite()
  }

  /** Everything but the pickers' rows, from the first page. */
  async refreshLoaders(): Promise<void> {
    const loaders = Object.values(this.loaders).filter(({ semantics }) => semantics !== 'fieldDisp')
    await Promise.all([this.loadProcess(), ...loaders.map((loader) => this.load(loader))])
  }

  async refreshLoader(name: string): Promise<void> {
    this.rtMap.showFilter = false
    await this.lists[name]?.refresh({ isOther: true })
  }

  private async load(loader: LoaderInfo): Promise<void> {
    const list = Object.keys(this.loaders).find((name) => this.loaders[name] === loader && this.lists[name])
    if (list) await this.lists[list]!.refresh()
    else if (loader.semantics === 'detail') await this.loadRecord(loader)
    else await this.read(loader)
  }

  private async loadRecord(loader: LoaderInfo) {
    const isWanted = this.asking('record')
    this.recordStatus = 'loading'
    const answer = await this.read(loader)
    if (!isWanted()) return
    this.recordStatus = answer ? 'list' : 'catch'
    if (answer?.data?.[0]) this.mainModel = answer.data[0]
    for (const field of Object.values(this.fieldMap)) void field.onFieldValueChange()
  }

  private async read(loader: LoaderInfo, pageNo?: number) {
    const query = buildLoadQuery(this, loader, pageNo)
    if (!query) return {}
    const answer = await this.api.select(query)
    if (answer) this.evaluate(loader.callbackJs, { resp: answer })
    return answer
  }

  async onActionClick(name: string): Promise<void> {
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

  /** Puts another screen in the place of this one. Without anything to show there, this one just closes. */
  async leaveFor(screen: string, params: Row): Promise<void> {
    const given = withValue(params)
    await this.close()
    if (Object.keys(given).length) await this.openLink(screen, given)
  }

  async openRow(listName: string, row: Row): Promise<void> {
    const { detailPage } = this.definition.listViewInfos[listName]!
    if (typeof detailPage === 'string') await this.openLink(detailPage, row)
    else await this.evaluate(detailPage, { item: row })
  }

  /** Opens what an item of work is about, whatever it is, on that family's own detail screen. */
  async openProcess(item: Row): Promise<void> {
    const isWanted = this.asking('process')
    const screen = (await this.procServ.getProcName2DetailPage())[item.proc_name]
    const record = screen ? await this.recordOf(item) : {}
    if (!isWanted()) return
    if (!record) return this.api.presentToast('没有收到答复，请稍候再试')
    if (!screen || !Object.keys(record).length) return this.api.presentToast('该业务请在PC端处理')
    await this.openLink(screen, record)
  }

  /** Items that no process runs for are records themselves. */
  private async recordOf(item: Row): Promise<Row | undefined> {
    const { proc_name, proc_instance_no, biz_no } = item
    if (!proc_instance_no || !biz_no) return item
    const endLoading = this.app.stage.loading()
    const service = businessService(proc_name)
    return this.procServ.loadProcBaseDataInfo(service, proc_instance_no, biz_no).finally(endLoading)
  }

  /** What a picker of this screen offers. */
  searchCandidates(loaderName: string, keyword: string): Promise<Row[]> {
    return searchCandidates(this, loaderName, keyword)
  }

  labelOf(loaderName: string): string {
    return labelOf(this, loaderName)
  }

  /** Works an expression out on behalf of this screen. One that fails gives no value. */
  evaluate<Value, Names extends object>(
    expression: Expression<Value, Names> | undefined,
    ...[names]: object extends Names ? [names?: Names] : [names: Names]
  ): Value | undefined {
    try {
      const user: SysUser = this.app.users.user ?? {}
      return expression?.({ ctrl: this, user, ...(names as Names) })
    } catch (error) {
      console.warn(`${this.definition.title}: an expression gave no value:`, String(error))
      return undefined
    }
  }
}
