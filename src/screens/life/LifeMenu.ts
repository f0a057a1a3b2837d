import { firstRow, untold } from '../../backend/Fact'
import { eq, reading, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

export class LifeMenu extends Screen {
  /** The user's application to become a parcel courier. */
  private application = this.shows(
    async () => {
      const user = await this.app.users.getSysUserInfo()
      if (!user?.user_number) return undefined
      const query = reading('srv_rear_mall_delivery_courier', [eq('user_number', user.user_number)])
      return this.api.postVersion(query)
    },
    { as: firstRow, takesRefusal: true, tells: untold, isOnDemand: true },
  )

  async btnhref(screen: string, params: Row = {}) {
    await this.close()
    await this.api.nativeOpenPage(screen, params)
  }

  /** Opens the console for a courier, the application's progress for an applicant, and the form for other users. */
  async sendmanger() {
    await this.application.refresh()
    if (!this.application.isKnown) return
    const application = this.application.value
    if (!application) await this.btnhref('distributionApplyAdd')
    else if (application.proc_state === '完成') await this.btnhref('distributionManageList')
    else await this.btnhref('ProcDetailPage', application)
  }
}
