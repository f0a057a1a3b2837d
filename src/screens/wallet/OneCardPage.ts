import { Screen } from '../../ui/screen/Screen'
import { loadUserCard } from '../../campus/people/userCard'

/** Shows the campus card, drawn like the physical one. */
export class OneCardPage extends Screen {
  schoolName = ''

  override async ionViewDidLoad() {
    void (this.app.users.user ? this.load() : this.showOnceRead(() => this.load())) // a cached card shows at once
    this.schoolName = (await this.app.stored.get('login_school')) ?? ''
  }

  private async load(): Promise<boolean> {
    await loadUserCard(this.app, 'uid')
    return !!this.app.users.user
  }

  subind() {
    this.api.presentToast('此功能暂未上线,请到vmq服务中心受理!')
  }
}
