import { eq, reading, textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { isStudent, type Student, type SysUser } from '../../backend/users'
import { Screen } from '../../ui/screen/Screen'

declare module '../../backend/events' {
  interface Events {
    to_update_orderlist_num: void
  }
}

/** The user's side of the shop: order counts by state, and the way to wallet, parcels and addresses. */
export class MyLifePage extends Screen {
  /** The account row at first, then the student row or the public profile. */
  user: SysUser & Student = {}
  username = ''
  allnumber: RowOf<'srv_rear_mall_order_basic_home'> = {}

  override ionViewDidLoad() {
    void this.initfn()
    this.subscribe('to_update_orderlist_num', () => void this.selectbyuser())
  }

  async initfn() {
    const isWanted = this.asking('user')
    const account = await this.app.users.loadUser()
    if (!account || !isWanted()) return
    this.user = account
    await Promise.all([
      isStudent(account) ? this.initFn3Stu(account, isWanted) : this.initfn2Teacher(isWanted),
      this.selectbyuser(),
    ])
  }

  /** `data_sq` is the order list's tab, counted from 1. */
  jumptype(data_type: string, data_sq: number) {
    return this.api.nativeOpenPage('orderBasicList', { data_type, data_sq })
  }

  gocode(screen: string) {
    return this.api.nativeOpenPage(screen)
  }

  private async initFn3Stu({ uid }: SysUser, isWanted: () => boolean) {
    const answer = await this.app.users.loadUserStuInfo(uid)
    if (!answer || !isWanted()) return
    if (answer.state === 'FAILURE') return this.api.mention(answer.resultMessage)
    if (!answer.data?.length) this.api.mention('没有您的学生信息!')
    this.user = answer.data?.[0] ?? {}
    this.username = textOf(this.user.person_name)
  }

  private async initfn2Teacher(isWanted: () => boolean) {
    const profile = await this.app.users.loadSysUser()
    if (!isWanted()) return
    this.user = profile
    this.username = textOf(profile.real_name)
  }

  private async selectbyuser() {
    const { user_number } = this.user
    if (!user_number) return
    const isWanted = this.asking('counts')
    const answer = await this.api.post(
      reading('srv_rear_mall_order_basic_home', [eq('create_user', user_number)]),
    )
    if (!answer || !isWanted()) return
    if (!answer.data) this.api.mention(answer.resultMessage)
    this.allnumber = answer.data?.[0] ?? this.allnumber
  }
}
