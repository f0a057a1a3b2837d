import { readGreenChannel } from '../../campus/welcome/welcome'
import { Screen } from '../../ui/screen/Screen'
import { editions, screenFor } from './greenRules'

/** The welcome screens' link to the green channel. Opens the student's application, or the form for a new one. */
export class GreenPassPage extends Screen {
  override async ionViewDidLoad() {
    const { login, users } = this.app
    const edition = editions[(await login.getSchool()) ?? 'pelmo']
    const answer = await readGreenChannel(this.api, await users.ownNumber())
    if (this.isOver) return
    // If the read failed, there may be an application already, so the form is not offered.
    if (!answer?.data || answer.state === 'FAILURE') return this.leave('查询绿色通道信息异常')
    const [application] = answer.data
    if (application) await this.giveWayTo(screenFor(edition, application), { ...application })
    else await this.giveWayTo(`${edition.screens}Add`)
  }
}
