import { firstRow, itself, untold, type Fact } from '../../backend/Fact'
import { eq, reading, textOf, type Response } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { isStudent, type Student, type SysUser } from '../../backend/users'
import { Screen } from '../../ui/screen/Screen'

declare module '../../backend/events' {
  interface Events {
    to_update_orderlist_num: void
  }
}

/** The user's side of the shop: order counts by state, and links to the wallet, parcels and addresses. */
export class MyLifePage extends Screen {
  account = this.shows(() => this.app.users.loadUser(), { as: itself })
  /** The student row or the public profile. */
  profile: Fact<(SysUser & Student) | undefined> = this.shows((account) => this.readProfile(account), {
    after: this.account,
    as: firstRow,
    tells: { silence: '', empty: '没有您的学生信息!' },
  })
  /** If a later read finds no counts, the old ones stay. */
  counts: Fact<RowOf<'srv_rear_mall_order_basic_home'> | undefined> = this.shows(
    (account) =>
      this.api.select(reading('srv_rear_mall_order_basic_home', [eq('create_user', account?.user_number)])),
    { after: this.account, as: (answer) => firstRow(answer) ?? this.counts.value, tells: untold },
  )

  /** Reads the counts again on return: an order may have been paid. The first read waits until the account is known. */
  override ionViewWillEnter() {
    if (this.counts.status !== 'loading') void this.counts.refresh()
  }

  get username(): string {
    return textOf(this.profile.value?.person_name ?? this.profile.value?.real_name)
  }

  override ionViewDidLoad() {
    this.subscribe('to_update_orderlist_num', () => void this.counts.refresh())
  }

  /** `data_sq` is the order list's tab, counted from 1. */
  jumptype(data_type: string, data_sq: number) {
    return this.api.nativeOpenPage('orderBasicList', { data_type, data_sq })
  }

  private async readProfile(account?: SysUser): Promise<Response<SysUser & Student> | undefined> {
    const { users } = this.app
    return isStudent(account) ? users.loadUserStuInfo(account!.uid) : { data: [await users.loadSysUser()] }
  }
}
