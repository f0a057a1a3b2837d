import { schoolOf } from '../../backend/deployment'
import { asc, desc, eq, ne, reading, type ConditionOf } from '../../backend/records'
import { waitForRead } from '../../backend/stage'
import type { CacheKey } from '../../backend/stored'
import { isStudent } from '../../backend/users'
import { KeptList } from '../../ui/lists/KeptList'
import type { ListStatus } from '../../ui/lists/PagedList'
import type { BulletinRow } from './bulletins'
import { MenuScreen } from './menu'
import { errandOf } from './scannedText'

const anySchool = {
  name: '',
  logoimg: '/assets/banner/default_logo.png',
  default_banner: '/assets/banner/default_banner.png',
}

const bulletins = 'srv_oa_pubinfo_bulletin'
const isPublished = eq('proc_state', '完成')

/** The home tab. It shows its cached rows, signs in again in the background, and then refreshes them. */
export class IndexPage extends MenuScreen {
  school = anySchool
  menu = this.menuList('index_menu_list', {
    colNames: ['app_icon', 'app_name', 'app_url'],
    page: { pageNo: 1, rownumber: 10 },
  })
  banners = new KeptList(
    () =>
      this.api.select(
        reading(bulletins, [eq('is_banner_disp', '是'), isPublished], {
          queryMethod: 'selectByUser',
          colNames: ['id', 'banner_img'],
          page: { pageNo: 1, rownumber: 10 },
          order: [asc('banner_disp_order')],
        }),
      ),
    { stored: this.app.stored, key: 'index_banner_list', canEmpty: true },
  )
  departments = new KeptList(
    () => this.api.select(reading('deptService', undefined, { order: [desc('create_time')] })),
    { stored: this.app.stored, key: 'all_dept_list' },
  )
  announcements = this.bulletinList('index_ann_list', [eq('category', '公告')])
  news = this.bulletinList('index_news_list', [
    ne('title', '迎新图'), // the welcome picture is stored as a news item
    eq('category', '新闻'),
  ])
  /** The number of the user's to-do items. */
  toDo = this.shows(
    () =>
      this.api.select(
        reading('srv_to_be_done_t', [], {
          queryMethod: 'selectByUser',
          page: { pageNo: 1, rownumber: 0 },
          order: [{ colName: 'create_time', orderType: 'DESC' }],
        }),
      ),
    { as: ({ page }) => Number(page?.total) || 0, isOnDemand: true },
  )
  usertype?: string = undefined
  /** The visible list: announcements or news. */
  tab: '公告' | '新闻' = '公告'
  /** The background login has failed. It is retried automatically. */
  isCutOff = false
  /** The menu was read, or reading it has failed. Code that the menu doesn't need loads only after that. */
  isMenuSettled = false

  override ionViewDidLoad() {
    const { shell } = this.app.device
    shell.hideSplash()
    shell.lightStatusBar()
    this.subscribe('signed_in', () => {
      if (this.isCutOff) this.loadBasic()
    })
    void this.init()
  }

  /** The to-do count may have changed since the tab was last shown. */
  override ionViewWillEnter() {
    if (this.app.users.user) void this.toDo.refresh()
  }

  /** Reads everything again. If the server no longer accepts the password, the user is asked to sign in. */
  async refresh(): Promise<void> {
    await this.init()
    await this.app.session.tellRefusal()
  }

  async init(): Promise<void> {
    const lists = [this.menu, this.banners, this.departments, this.announcements, this.news]
    await Promise.all([this.initLogo(), ...lists.map((list) => list.showKept())])
    this.usertype = await this.app.stored.get('user_type')
    await Promise.all([this.initLoading(), this.askForLogin()])
  }

  get list(): KeptList<BulletinRow> {
    return this.tab === '公告' ? this.announcements : this.news
  }

  /** Offline, a list without cached rows shows the failure panel. */
  statusOf({ status }: KeptList): ListStatus {
    return this.isCutOff ? 'catch' : status
  }

  /** Only students have a report code, and only the iOS layout has a button for it. */
  get hasReportCode(): boolean {
    const { device, users } = this.app
    return device.platform === 'ios' && isStudent(users.user ?? { user_type: this.usertype })
  }

  onNoteDetail(row: BulletinRow): Promise<void> {
    return this.api.nativeOpenPage('NoteDetailPage', { ...row })
  }

  async baodaoCord(): Promise<void> {
    await this.api.nativeOpenPage('ReportCode', { user_id: await this.app.stored.get('user_id') })
  }

  /** No control calls this: it is there for developers. */
  autoPage(): Promise<void> {
    return this.api.nativeOpenPage('AutoexpPage', {})
  }

  async scanCode(): Promise<void> {
    const text = await this.app.device.scanner.scan().catch(() => undefined)
    if (text) await this.handleRes(text)
  }

  private async initLogo() {
    const { stored } = this.app
    const school = schoolOf(await stored.get('login_school'))
    this.school = { ...anySchool, ...school, name: (await stored.get('school_name')) ?? '' }
  }

  private async initLoading() {
    const isWanted = this.asking('login')
    this.isCutOff = false
    const isSignedIn = await this.app.session.autologin()
    if (!isWanted()) return
    if (isSignedIn) return this.loadBasic()
    this.isCutOff = true
    this.settleMenu()
  }

  private settleMenu() {
    this.isMenuSettled = true
    this.app.events.publish('menu_settled')
  }

  /** Sends all requests at once, in this order; each answer shows as it arrives. */
  private loadBasic() {
    const { users, dictionary, images, permissions, versions } = this.app
    this.isCutOff = false
    images.tries.value++
    void users.load()
    void this.menu.refresh().then(() => this.settleMenu())
    void this.banners.refresh()
    void this.departments.refresh()
    void this.announcements.refresh()
    void this.news.refresh()
    void dictionary.lists.known()
    void permissions.servicePermissions.refresh()
    void users.acsNumberSeq.refresh()
    void this.toDo.refresh()
    void versions.detectionUpgrade('')
    void this.feePeriod.refresh()
  }

  private async askForLogin() {
    const { login, stage } = this.app
    if (!(await login.isOld())) return
    const question = '您的登陆信息已经过期,是否需要重新登陆?'
    if (!(await this.api.alertTips({ title: '提示信息', message: question, yestext: '确定' }))) return
    await login.clearSysCache()
    await stage.setRoot('LoginPage')
  }

  private bulletinList(key: CacheKey, condition: ConditionOf<typeof bulletins>[]): KeptList<BulletinRow> {
    const ask = (pageNo: number) =>
      this.api.select(
        reading(bulletins, [...condition, isPublished], {
          queryMethod: 'selectByUser',
          colNames: ['title', 'create_time', 'url', 'banner_img', 'publish_dept', 'stick', 'category', 'id'],
          page: { pageNo, rownumber: 3 },
          order: [asc('stick'), desc('id')],
        }),
      )
    // Removes the total, so that the list ends only after an empty page.
    const withoutTotal = (pageNo: number) =>
      ask(pageNo).then((answer) => answer?.data && { ...answer, page: undefined })
    return new KeptList(withoutTotal, { stored: this.app.stored, key })
  }

  private async handleRes(text: string): Promise<unknown> {
    const { stored, users, stage } = this.app
    // Right after the first login, `user_id` and `user_type` are not stored yet.
    if (!(await stored.get('user_id')) && !(await waitForRead(stage, users.getSysUserInfo()))) return
    const [user_id, user_type] = await Promise.all([stored.get('user_id'), stored.get('user_type')])
    const errand = errandOf(text, { user_id, user_type })
    switch (errand?.act) {
      case 'open':
        return this.api.nativeOpenPage(errand.screen, errand.params)
      case 'pay':
        return (await this.wallet()).userQrcodePay(errand.merchant_code, errand.amount)
      case 'payOrder':
        return (await this.wallet()).order_Payment({ app_id: '020', orderId: errand.orderId })
      case 'collectMeal': {
        const { OrderService } = await import('../../campus/canteen/OrderService')
        const pickup = new OrderService(this.api, stored).scanGetMealOrder(errand.order_no)
        return stage.whileLoading(pickup)
      }
      case 'say':
        return this.api.presentToast(errand.text)
    }
  }

  /** Imported on demand, to keep the wallet out of the app's first download. */
  private async wallet() {
    const { walletOf } = await import('../../campus/wallet/service')
    return walletOf(this.app)
  }
}
