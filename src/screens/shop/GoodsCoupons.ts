import { Screen } from '../../ui/screen/Screen'

/** The offers for one goods item. Its detail screen has read them. */
export class GoodsCoupons extends Screen<'GoodsCoupons'> {
  moneylist = this.navParams.get('data') ?? []

  override ionViewDidLoad() {
    if (!this.navParams.get('data')) this.api.presentToast('获取数据异常，请联系管理员！')
  }
}
