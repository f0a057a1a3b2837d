import { itself } from '../../backend/Fact'
import { notChanged, PersonalPage } from './PersonalPage'

/** The profile of users who are not students. */
export class sysUserDetailPage extends PersonalPage {
  protected override readonly refusal = { refusalTip: notChanged }
  profile = this.shows(() => this.app.users.loadUser(), {
    as: itself,
    onAnswer: (user) => user && !Object.keys(user).length && void this.leave('无人员基本信息，请联系管理员'),
  })

  get rows(): [string, unknown][] {
    const user = this.profile.value ?? {}
    return [
      ['姓名:', user.real_name],
      ['账号:', user.user_number],
      ['部门:', user.dept_name],
      ['手机:', user.mobile],
      ['邮箱:', user.email],
    ]
  }

  override ionViewDidLoad() {
    const { user } = this.app.users
    if (user) this.profile.set(user)
  }
}
