import type { Response } from '../../backend/records'
import { PersonalPage } from './PersonalPage'

/** The profile of users who are not students. */
export class sysUserDetailPage extends PersonalPage {
  get rows(): [string, unknown][] | undefined {
    const { user } = this.app.users
    return (
      user && [
        ['姓名:', user.real_name],
        ['账号:', user.user_number],
        ['部门:', user.dept_name],
        ['手机:', user.mobile],
        ['邮箱:', user.email],
      ]
    )
  }

  protected override async getUserInfo() {
    const user = await this.app.users.loadUser()
    if (user && !Object.keys(user).length) await this.leave('无人员基本信息，请联系管理员')
  }

  protected override refusalText(answer?: Response): string {
    return (answer?.state && answer.resultMessage) || super.refusalText()
  }
}
