import { itself } from '../../backend/Fact'
import { textOf } from '../../backend/records'
import { waitForRead } from '../../backend/stage'
import { isStudent } from '../../backend/users'
import { Screen } from '../../ui/screen/Screen'

/** The "mine" tab: the user's card, links to personal screens, and logout. */
export class PersonPage extends Screen {
  /** The user's account. The app reads it at its start, but that read can fail. */
  account = this.shows(() => this.app.users.getSysUserInfo(), { as: itself })

  get user() {
    return this.app.users.user
  }

  get userdisp(): string {
    const { user = {} } = this
    return Object.keys(user).length ? `${textOf(user.real_name)}/${textOf(user.dept_name)}` : ''
  }

  /** Only Android upgrades from the school's server. */
  get checkVersionIsShow(): boolean {
    return this.app.device.platform === 'android'
  }

  override ionViewWillEnter() {
    if (this.account.hasFailed) void this.account.retry()
  }

  async personDetail() {
    const { stored, users, stage } = this.app
    // Right after the first login, the type is only known once the account was read.
    if (!(await stored.get('user_type')) && !(await waitForRead(stage, users.getSysUserInfo()))) return
    const user_type = await stored.get('user_type')
    await this.api.nativeOpenPage(isStudent({ user_type }) ? 'PersonDetailPage' : 'sysUserDetailPage')
  }

  async checkVersion() {
    this.api.presentToast('正在检测...')
    await this.app.versions.detectionUpgrade('check')
  }

  async clearCache() {
    await this.app.stored.clearCache()
    this.api.presentToast('缓存清理成功!')
  }

  async clearStorage() {
    if (!(await this.api.alertTips({ message: '确定退出登录吗？' }))) return
    await this.app.login.exitSys()
    await this.app.stage.setRoot('LoginPage')
  }
}
