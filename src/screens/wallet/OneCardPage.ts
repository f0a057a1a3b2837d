import { serviceCentre } from '../../backend/deployment'
import { itself } from '../../backend/Fact'
import { Screen } from '../../ui/screen/Screen'
import { loadUserCard } from '../../campus/people/userCard'

/** Shows the campus card, drawn like the physical one. */
export class OneCardPage extends Screen {
  user = this.shows(() => loadUserCard(this.app, 'uid'), { as: itself })
  schoolName = ''

  override async ionViewDidLoad() {
    const { stored, users } = this.app
    if (users.user) this.user.set(users.user) // shown at once, while it is read again
    this.schoolName = (await stored.get('login_school')) ?? ''
  }

  /** The button to report the card as lost. The function is not available yet, so it only shows where to go. */
  subind() {
    this.api.presentToast(`此功能暂未上线,请到${serviceCentre}受理!`)
  }
}
