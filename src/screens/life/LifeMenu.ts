import { eq, reading, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** The menu of the life tab. */
export class LifeMenu extends Screen {
  async btnhref(screen: string, params: Row = {}) {
    await this.close()
    await this.api.nativeOpenPage(screen, params)
  }

  /** Leads a courier to the console, an applicant to the application's progress, and others to the form. */
  async sendmanger() {
    const isWanted = this.asking('courier')
    const user = await this.app.users.getSysUserInfo()
    if (!user?.user_number) return
    const query = reading('srv_rear_mall_delivery_courier', [eq('user_number', user.user_number)])
    const answer = await this.api.postVersion(query).catch(() => undefined)
    if (!answer || !isWanted()) return
    if (!answer.data) this.api.mention(answer.resultMessage)

    const application = answer.data?.[0]
    if (!application) await this.btnhref('distributionApplyAdd')
    else if (application.proc_state === '完成') await this.btnhref('distributionManageList')
    else await this.btnhref('ProcDetailPage', application)
  }
}
