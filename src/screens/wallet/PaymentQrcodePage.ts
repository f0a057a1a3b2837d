import { getPayAccountByUId } from '../../campus/wallet/account'
import { loadUserPayAccmiyao } from '../../campus/wallet/tradeKeys'
import { CodeScreen, type PayCode } from './CodeScreen'

/** Shows the code that others scan to pay the user. */
export class PaymentQrcodePage extends CodeScreen {
  title = '收款二维码'
  hint = '扫一扫，向我付款'

  protected async makeCode(isWanted: () => boolean): Promise<PayCode | undefined> {
    const account = await getPayAccountByUId(this.app, isWanted)
    if (!account) return undefined
    void loadUserPayAccmiyao(this.app, account) // shows a toast when the account has no signature
    const { signature } = account
    return signature ? { text: `tno=01&signature=${signature}`, seconds: 10 * 60 } : undefined
  }

  protected onExpired() {
    this.api.presentToast('当前二维码过期,请重置二维码!')
  }
}
