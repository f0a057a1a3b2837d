import { eq, reading, textOf, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { isExpired, searchTimeOf } from './clock'
import { searchQuery, textOfSearch, usualQuery, type ListName, type Search } from './hubQueries'
import {
  any,
  firstPage,
  isDecided,
  isStudent,
  loading,
  readRows,
  unreachable,
  type UserInfoObj,
} from './piano'
import type { Application, Hour } from './tables'
import { PianoList } from './PianoList'

/** The hub: piano-room applications and the user's own bookings. */
export class PianoRoomOrder extends Screen {
  tab: ListName | 'decided' = 'all'
  userInfoObj?: UserInfoObj
  isSearchOpen = false
  search: Search = {
    pianoNo: '',
    personNo: '',
    schNum: '',
    perClaName: '',
    applyTime: searchTimeOf(new Date()),
    timeUnit: any,
  }
  /** What each list was searched for, until a pull brings its usual rows back. */
  private searched: Partial<Record<ListName, string>> = {}
  private hasEntered = false
  private lists = {
    all: new PianoList<Application>(this.api, 10),
    waiting: new PianoList<Application>(this.api, 10),
    bookings: new PianoList<Hour>(this.api, 10, ({ rows }) => {
      for (const row of rows) if (isExpired(row, new Date())) row.user_state = '已过期'
    }),
  }

  get isStudent() {
    return isStudent(this.userInfoObj ?? {})
  }

  get approveOrder() {
    return this.isStudent ? '待审批' : '待我审批'
  }

  private get listName(): ListName {
    return this.tab === 'decided' ? 'all' : this.tab
  }

  get list() {
    return this.lists[this.listName].paged
  }

  get rows(): Row[] {
    return this.tab === 'decided' ? this.list.rows.filter(isDecided) : this.list.rows
  }

  get searchInForce(): string | undefined {
    return this.searched[this.listName]
  }

  /** A booking or a decision may have been made on the screens above. */
  override ionViewWillEnter() {
    if (this.hasEntered && this.userInfoObj)
      for (const { paged } of Object.values(this.lists)) void paged.reread()
    this.hasEntered = true
  }

  override ionViewDidLoad() {
    void this.app.stage.whileLoading(this.start(), loading)
  }

  private async start() {
    const { users } = this.app
    if (!users.user?.user_number) await users.loadUser()
    const user = this.getUserInfo()
    if (!user) {
      for (const { paged } of Object.values(this.lists)) void paged.refresh() // asks nothing, and offers a retry
      return
    }
    void this.showUsual('all', user)
    void this.showUsual('waiting', user)
    await this.showUsual('bookings', user)
  }

  /** Undefined without the account row: a student would be taken for staff, and read everybody's rows. */
  private getUserInfo(): UserInfoObj | undefined {
    const { user } = this.app.users
    if (!user?.user_number) return void this.api.mention(unreachable)
    const userType = textOf(user.user_type)
    const className = isStudent({ userType }) ? '' : textOf(user.dept_name)
    this.userInfoObj = { userType, userNumber: user.user_number, userName: textOf(user.real_name), className }
    if (this.isStudent) void this.getStudentInfo(this.userInfoObj, user.uid)
    return this.userInfoObj
  }

  private async getStudentInfo(info: UserInfoObj, uid: unknown) {
    const [row] = await readRows(
      this.api,
      reading('srv_stu_student_class', [eq('uid', uid)], { page: firstPage(10) }),
    )
    info.className = textOf(row?.class_name)
  }

  private showUsual(name: ListName, user: UserInfoObj) {
    delete this.searched[name]
    return this.lists[name].show(() => usualQuery(name, user, new Date()))
  }

  refreshLoader(): Promise<unknown> {
    return this.userInfoObj ? this.showUsual(this.listName, this.userInfoObj) : this.start()
  }

  searchloadPianoRoomApplyListData2() {
    this.isSearchOpen = false
    const user = this.getUserInfo()
    if (!user) return
    for (const name of ['all', 'waiting', 'bookings'] as const) {
      const query = searchQuery(name, user, this.search)
      this.searched[name] = textOfSearch(this.search)
      void this.lists[name].show(() => query)
    }
  }

  toTargetPage() {
    return this.api.nativeOpenPage('PianoRoomOccupy', { userInfoObj: this.userInfoObj })
  }

  detailshow1(pianoArg: Application) {
    return this.api.nativeOpenPage('ToExamineDetails', {
      pianoArg,
      proc_instance_no: pianoArg.proc_instance_no,
    })
  }

  detailshow2(pianoArg: Hour) {
    return this.api.nativeOpenPage('HasOrderPianoDetails', { pianoArg, userInfoObj: this.userInfoObj })
  }
}
