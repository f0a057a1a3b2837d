import { balanceOf } from '../../campus/wallet/account'
import { noAccount, outOfOrder, WalletScreen } from './WalletScreen'

const needAccount = ['PayChongzhiPage', 'ModifyPayPassPage']

/** The wallet's start screen: the balance, and links to its functions. */
export class WalletIndexPage extends WalletScreen {
  balance = ''
  /** Only one school's wallet can put money on the campus card. */
  isShowNewCap = false
  private hasAccount = false

  override ionViewDidLoad() {
    void this.init()
    this.subscribe('to_update_balance', () => void this.init())
  }

  async init() {
    this.isShowNewCap = (await this.app.login.getSchool()) === 'tavro'
    const account = await this.usableAccount(outOfOrder, noAccount)
    if (!account) return
    this.hasAccount = true
    this.balance = balanceOf(account)
  }

  async allpush(screen: string) {
    if (this.hasAccount || !needAccount.includes(screen)) await this.api.nativeOpenPage(screen)
    else this.api.presentToast('没有您的支付账号,请联系管理员')
  }
}
