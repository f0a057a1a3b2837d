import { balanceOf, getPayAccountByUId, troubleWith } from '../../campus/wallet/account'
import { noAccount, outOfOrder, WalletScreen } from './WalletScreen'

const needAccount = ['PayChongzhiPage', 'ModifyPayPassPage']

/** The wallet's start screen: the balance, and links to its functions. */
export class WalletIndexPage extends WalletScreen {
  account = this.shows(() => getPayAccountByUId(this.app), {
    as: (account) => account,
    onAnswer: (account) => account && this.closeOnTrouble(account, outOfOrder, noAccount),
  })
  /** Only one school's wallet can put money on the campus card. */
  isShowNewCap = false

  get balance(): string {
    return this.account.value ? balanceOf(this.account.value) : ''
  }

  override ionViewDidLoad() {
    void this.app.login.getSchool().then((school) => (this.isShowNewCap = school === 'tavro'))
    this.subscribe('to_update_balance', () => void this.account.refresh())
  }

  async allpush(screen: string) {
    const account = needAccount.includes(screen) ? await this.account.known() : undefined
    // Without a usable one the screen is closing.
    const isBarred = needAccount.includes(screen) && (!account || troubleWith(account, outOfOrder))
    if (!isBarred) await this.api.nativeOpenPage(screen)
  }
}
