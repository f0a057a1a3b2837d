import { getPayAccountByUId } from '../../campus/wallet/account'
import { loadUserPayAccmiyao } from '../../campus/wallet/tradeKeys'
import { CodeScreen } from './CodeScreen'

/** Shows the code that others scan to pay the user. */
export class PaymentQrcodePage extends CodeScreen {
  protected async makeCode() {
    const isWanted = this.asking('account')
    const account = await getPayAccountByUId(this.app)
    if (!account || !isWanted()) return
    void loadUserPayAccmiyao(this.app, account) // shows a toast when the account has no signature
    if (account.signature) this.showFor(10 * 60, `tno=01&signature=${account.signature}`)
  }

  protected onExpired() {
    this.api.presentToast('当前二维码过期,请重置二维码!')
  }
}
