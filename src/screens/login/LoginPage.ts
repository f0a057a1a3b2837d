import { schoolOf, serInfo_Config, type SerInfo } from '../../backend/deployment'
import { NewDate } from '../../backend/times'
import { Screen } from '../../ui/screen/Screen'

/** Where a user names the school, types user name and password, and signs in. */
export class LoginPage extends Screen {
  sname = ''
  name = ''
  pwd = ''
  /** The code of the chosen school. */
  short?: string
  /** The school input: hidden when a school is stored, locked once one is matched, undefined while loading. */
  schoolRow?: 'hidden' | 'open' | 'locked' = undefined
  /** The user signs in again above what he was doing. */
  private isAgain = !!this.navParams.get('isAgain')

  override async ionViewDidLoad() {
    const { device, stored, login } = this.app
    device.shell.hideSplash()
    if (!this.isAgain) device.shell.defaultStatusBar()

    this.name = (await stored.get('login_name')) ?? ''
    // iOS keeps the password of a deleted app, for whoever installs it next.
    this.pwd = (this.name && (await stored.get('login_pwd'))) ?? ''
    this.short = await login.restoreSchool()
    if (this.short) this.sname = (await stored.get('school_name')) || this.short
    this.schoolRow = this.short ? 'hidden' : 'open'
  }

  /** Selects the school as soon as the typed text matches only one name. */
  setschname(typed: string) {
    this.sname = typed.toLowerCase()
    if (this.schoolRow !== 'open' || this.sname.length < 2) return
    const [school, ...others] = serInfo_Config.filter(({ name }) => name.toLowerCase().includes(this.sname))
    if (school && !others.length) this.choose(school)
  }

  private choose(school: SerInfo) {
    this.schoolRow = 'locked'
    this.sname = school.name
    this.short = school.number
    this.api.useSchool(school)
    void this.app.login.rememberSchool(school)
  }

  /** A school's whole name can be the beginning of another's, such as a university's and its college's. */
  private takeWholeName() {
    const named = serInfo_Config.find(({ name }) => name.toLowerCase() === this.sname)
    if (!this.short && named) this.choose(named)
  }

  async login() {
    const { stored, login, stage } = this.app
    this.takeWholeName()
    // `Api` keeps the last user's school, which must not get the password of somebody who has named none.
    const school = schoolOf(this.short)
    if (!school) return this.api.presentToast('请先确认学校再进行登陆!')
    this.name = this.name.trim()
    this.pwd = this.pwd.trim()
    if (!this.name) return this.api.presentToast('请输入用户名')
    if (!this.pwd) return this.api.presentToast('请输入密码')

    const isWanted = this.asking('login')
    const isSameUser = this.api.stay()
    const answer = await login.login(this.name, this.pwd, school.number)
    if (!isWanted()) return // the user has cleared the screen meanwhile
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

  /** The reset by identity card. No control leads to it: the schools use the SMS code. */
  resetPwd() {
    return this.api.nativeOpenPage('ResetPwdPage', { ssoUrl: schoolOf(this.short)?.sso ?? '' })
  }

  async clearInfor() {
    await this.app.login.clearSysCache()
    await this.app.stage.setRoot('LoginPage')
  }
}
