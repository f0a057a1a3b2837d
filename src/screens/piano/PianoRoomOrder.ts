import { eq, reading, textOf, type Query, type Row } from '../../backend/records'
import type { SysUser } from '../../backend/users'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { newSearch, searchQuery, textOfSearch, usualQuery, type ListName, type Search } from './hubQueries'
import { inTurn, resumeHours } from './due'
import { firstPage, isDecided, isStudent, read, unreachable, type UserInfoObj } from './piano'
import type { Application, Hour } from './tables'

/** The hub: piano-room applications and the user's own bookings. */
export class PianoRoomOrder extends Screen {
  tab: ListName | 'decided' = 'all'
  /** The lists wait for the account: without it, a student would count as staff and read everybody's rows. */
  user = this.shows(() => this.readAccount(), {
    as: summaryOf,
    tells: { silence: unreachable },
    onAnswer: () => void this.readClass(),
  })
  isSearchOpen = false
  search = newSearch()
  /** The search whose results each list shows, until pull-to-refresh ends it. */
  private searched: Partial<Record<ListName, Search>> = {}
  private hasEntered = false
  private lists = {
    all: this.listOf<Application>('all'),
    waiting: this.listOf<Application>('waiting'),
    bookings: this.listOf<Hour>('bookings'),
  }

  get isStudent() {
    return isStudent(this.user.value ?? {})
  }

  private get listName(): ListName {
    return this.tab === 'decided' ? 'all' : this.tab
  }

  get list(): PagedList {
    return this.lists[this.listName]
  }

  get rows(): Row[] {
    return this.tab === 'decided' ? this.list.rows.filter(isDecided) : this.list.rows
  }

  get searchInForce(): string | undefined {
    const search = this.searched[this.listName]
    return search && textOfSearch(search)
  }

  override ionViewDidLoad() {
    for (const list of Object.values(this.lists)) void list.refresh()
  }

  /** Finishes interrupted bookings and approvals, then reads the lists again if they may have changed. */
  override async ionViewWillEnter() {
    const isBack = this.hasEntered
    this.hasEntered = true
    const resuming = inTurn(() => resumeHours(this.app))
    const left = await this.whileSending(resuming, { locks: false })
    if (isBack || left.length) for (const list of Object.values(this.lists)) void list.reread()
  }

  private async readAccount() {
    const { users } = this.app
    if (!users.user?.user_number) await users.loadUser()
    return users.user?.user_number ? users.user : undefined
  }

  private async readClass() {
    const { value: info } = this.user
    if (!info || !isStudent(info)) return
    const ofUser = [eq('uid', this.app.users.user?.uid)]
    const answer = await read(this.api, reading('srv_stu_student_class', ofUser, { page: firstPage(10) }))
    info.className = textOf(answer?.data?.[0]?.class_name)
  }

  private listOf<Kept extends Row>(name: ListName): PagedList<Kept> {
    return new PagedList<Kept>(async (pageNo, pages) => {
      const user = await this.user.known()
      if (!user) return undefined
      const search = this.searched[name]
      const query = search ? searchQuery(name, user, search) : usualQuery(name, user, new Date())
      return read(this.api, { ...(query as Query<Kept>), page: { pageNo, rownumber: 10 * pages } })
    })
  }

  /** Called by pull-to-refresh. Ends a search, or repeats it if it has failed. */
  refreshLoader(): Promise<unknown> {
    const hasFound = this.searchInForce && this.list.status !== 'catch'
    return hasFound ? this.endSearch() : this.list.refresh()
  }

  endSearch(): Promise<unknown> {
    delete this.searched[this.listName]
    return this.list.refresh({ isOther: true })
  }

  searchloadPianoRoomApplyListData2() {
    this.isSearchOpen = false
    void this.user.refresh()
    const search = { ...this.search }
    this.searched = { all: search, waiting: search, bookings: search }
    for (const list of Object.values(this.lists)) void list.refresh({ isOther: true })
  }

  async toTargetPage() {
    if (!(await this.learn(this.user))) return
    await this.api.nativeOpenPage('PianoRoomOccupy', { userInfoObj: this.user.value })
  }

  detailshow1(pianoArg: Application) {
    return this.api.nativeOpenPage('ToExamineDetails', {
      pianoArg,
      proc_instance_no: pianoArg.proc_instance_no,
    })
  }

  detailshow2(pianoArg: Hour) {
    return this.api.nativeOpenPage('HasOrderPianoDetails', { pianoArg, userInfoObj: this.user.value })
  }
}

function summaryOf({ user_type, user_number, real_name, dept_name }: SysUser): UserInfoObj {
  const userType = textOf(user_type)
  return {
    userType,
    userNumber: textOf(user_number),
    userName: textOf(real_name),
    className: isStudent({ userType }) ? '' : textOf(dept_name),
  }
}
