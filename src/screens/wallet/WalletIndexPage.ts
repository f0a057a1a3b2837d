import { balanceOf } from '../../campus/wallet/account'
import { noAccount, outOfOrder, WalletScreen, type Reasons } from './WalletScreen'

const needAccount = ['PayChongzhiPage', 'ModifyPayPassPage']

/** The wallet's start screen: the balance, and links to its functions. */
export class WalletIndexPage extends WalletScreen {
  protected override reasons: Reasons = [outOfOrder, noAccount]
  /** Shows the entry to top up the campus card, which only one school supports. */
  isShowNewCap = false

  get balance(): string {
    return this.account.value ? balanceOf(this.account.value) : ''
  }

  override ionViewDidLoad() {
    void this.app.login.getSchool().then((school) => (this.isShowNewCap = school === 'tavro'))
    void this.account.refresh()
    this.subscribe('to_update_balance', () => void this.account.refresh())
  }

  async allpush(screen: string) {
    if (needAccount.includes(screen) && !(await this.learn(this.account))) return
    await this.api.nativeOpenPage(screen)
  }
}
