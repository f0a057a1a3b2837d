import { Screen } from '../../ui/Screen'
import { loadUserCard } from '../../ui/userCard'

/** Shows the campus card, drawn like the physical one. */
export class OneCardPage extends Screen {
  schoolName = ''

  override async ionViewDidLoad() {
    void loadUserCard(this.app, 'uid')
    this.schoolName = (await this.app.stored.get('login_school')) ?? ''
  }

  subind() {
    this.api.presentToast('此功能暂未上线,请到vmq服务中心受理!')
  }
}
