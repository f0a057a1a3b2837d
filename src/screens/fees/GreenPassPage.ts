import { readGreenChannel } from '../../campus/welcome/welcome'
import { Screen } from '../../ui/screen/Screen'
import { editions, screenFor } from './greenRules'

/** The welcome's way into the green channel: it makes way for the student's application, or for the form. */
export class GreenPassPage extends Screen {
  override async ionViewDidLoad() {
    const { login, users } = this.app
    const edition = editions[(await login.getSchool()) ?? 'pelmo']
    const answer = await readGreenChannel(this.api, await users.ownNumber())
    if (this.isOver) return
    // Not knowing of an application is no reason to offer the form: he might apply twice.
    if (!answer?.data || answer.state === 'FAILURE') return this.leave('查询绿色通道信息异常')
    const [application] = answer.data
    if (application) await this.giveWayTo(screenFor(edition, application), { ...application })
    else await this.giveWayTo(`${edition.screens}Add`)
  }
}
