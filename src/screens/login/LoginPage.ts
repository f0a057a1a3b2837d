import { schoolOf, serInfo_Config, type SerInfo } from '../../backend/deployment'
import { NewDate } from '../../backend/times'
import { Screen } from '../../ui/screen/Screen'

/** The login screen: the user chooses a school, and signs in with name and password. */
export class LoginPage extends Screen<'LoginPage'> {
  sname = ''
  name = ''
  pwd = ''
  /** The code of the chosen school. */
  short?: string
  /** The school input: hidden when a school is stored, locked once one is matched, undefined while loading. */
  schoolRow?: 'hidden' | 'open' | 'locked' = undefined
  /** The session has ended, and this screen was opened above the user's current one. */
  private isAgain = !!this.navParams.get('isAgain')

  override async ionViewDidLoad() {
    const { device, stored, login } = this.app
    device.shell.hideSplash()
    if (!this.isAgain) device.shell.defaultStatusBar()

    this.name = (await stored.get('login_name')) ?? ''
    // Ignores a password without a name: iOS keeps it after the app is deleted, and this may be another user.
    this.pwd = (this.name && (await stored.get('login_pwd'))) ?? ''
    this.short = await login.restoreSchool()
    if (this.short) this.sname = (await stored.get('school_name')) || this.short
    this.schoolRow = this.short ? 'hidden' : 'open'
  }

  /** Selects the school as soon as the typed text matches only one name. */
  setschname(typed: string) {
    this.sname = typed.toLowerCase()
    const part = this.sname.trim() // a pasted name may end in a blank
    if (this.schoolRow !== 'open' || part.length < 2) return
    const [school, ...others] = serInfo_Config.filter(({ name }) => name.toLowerCase().includes(part))
    if (school && !others.length) this.choose(school)
  }

  private choose(school: SerInfo) {
    this.schoolRow = 'locked'
    this.sname = school.name
    this.short = school.number
    this.api.useSchool(school)
    void this.app.login.rememberSchool(school)
  }

  /** Selects the school whose full name was typed. `setschname` can't, if another school's name contains that name. */
  private takeWholeName() {
    const named = serInfo_Config.find(({ name }) => name.toLowerCase() === this.sname.trim())
    if (!this.short && named) this.choose(named)
  }

  async login() {
    const { stored, login, stage } = this.app
    this.takeWholeName()
    // `Api` still has the last user's school. That school must not get the password of a user who has not chosen one.
    const school = schoolOf(this.short)
    if (!school) return this.api.presentToast('请先确认学校再进行登陆!')
    this.name = this.name.trim()
    this.pwd = this.pwd.trim()
    if (!this.name) return this.api.presentToast('请输入用户名')
    if (!this.pwd) return this.api.presentToast('请输入密码')

    const isWanted = this.asking('login')
    const isSameUser = this.api.stay()
    const answer = await login.login(this.name, this.pwd, school.number)
    if (!isWanted()) return // the screen was closed meanwhile, for example by "清除用户信息"
    if (!answer) return this.api.presentToast('服务器连接异常,请稍候在试!')
    if (answer.state !== 'SUCCESS' || answer.resultCode === 'FORCED_UPGRADE') {
      return this.api.presentToast(answer.resultMessage || answer.message || '操作失败')
    }
    await stored.set('loging_starttime', NewDate(2))
    await (this.isAgain && isSameUser() ? this.close() : stage.setRoot('TabsPage'))
  }

  async forgetPwd() {
    this.takeWholeName()
    const { url, ssoUrl, payUrl } = this.api
    if (!this.short || !url || !ssoUrl || !payUrl) {
      this.api.presentToast('请先选择学校!')
      await this.app.login.clearSysCache()
    } else if (!this.name) this.api.presentToast('请输入用户名!')
    else if (this.isAgain) await this.app.stage.modal('CheckMobilePage', { username: this.name })
    else await this.api.nativeOpenPage('CheckMobilePage', { username: this.name })
  }

  /** Opens the reset by identity card. No button calls this, because the schools use the SMS code. */
  resetPwd() {
    return this.api.nativeOpenPage('ResetPwdPage', { ssoUrl: schoolOf(this.short)?.sso ?? '' })
  }

  async clearInfor() {
    await this.app.login.clearSysCache()
    await this.app.stage.setRoot('LoginPage')
  }
}
