import { askPasswordServer, mayHold } from '../../backend/passwords'
import { Screen } from '../../ui/screen/Screen'

/** A signed-in user changes the login password, and signs in again with the new one. */
export class ModifyPage extends Screen {
  oldpwd = ''
  newpwd = ''
  ensurepwd = ''

  async changepwd() {
    const { oldpwd, newpwd, ensurepwd, api } = this
    if (!oldpwd) return api.presentToast('请输入旧密码')
    if (!newpwd.trim()) return api.presentToast('请输入新密码')
    if (newpwd !== ensurepwd) return api.presentToast('两次密码不一致')
    if (!(await api.alertTips({ message: '确定修改密码吗？' }))) return

    // As the login sends them, without blanks at the ends: a new password that was stored with one could never sign in.
    const body = { pwd: oldpwd.trim(), newpwd: newpwd.trim() }
    const answer = await askPasswordServer(api, `${api.ssoUrl}/modifyPwd`, body, mayHold)
    if (answer?.state === 'SUCCESS') {
      api.presentToast('修改成功')
      await this.app.login.forgetPassword()
      await this.app.stage.setRoot('LoginPage')
    } else api.presentToast(answer?.resultMessage)
  }
}
