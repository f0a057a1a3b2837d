import { getPayAccountByUId, troubleWith, type PayAccount } from '../../campus/wallet/account'
import { Screen } from '../../ui/screen/Screen'

export const outOfOrder = '您的账号异常,或者已经被冻结,请联系管理员!'
export const noAccount = '没有您的支付账户,请联系管理员!'

/** The base of wallet screens, most of which need a usable account. */
export class WalletScreen extends Screen {
  /**
   * The user's account, if it is usable. Otherwise shows the reason and closes the screen; when the read
   * failed, the screen stays.
   */
  protected async usableAccount(...reasons: [outOfOrder: string, missing?: string]) {
    const isWanted = this.asking('account')
    const account = await getPayAccountByUId(this.app)
    if (!account || !isWanted()) return undefined
    return (await this.closeOnTrouble(account, ...reasons)) ? undefined : account
  }

  protected async closeOnTrouble(account: PayAccount, ...reasons: [outOfOrder: string, missing?: string]) {
    const trouble = troubleWith(account, ...reasons)
    if (trouble) await this.leave(trouble)
    return !!trouble
  }
}
