import { getPayAccountByUId, troubleWith, type PayAccount } from '../../campus/wallet/account'
import { Screen } from '../../ui/Screen'

export const outOfOrder = '您的账号异常,或者已经被冻结,请联系管理员!'
export const noAccount = '没有您的支付账户,请联系管理员!'

/** What the screens of the wallet have in common: without a sound account most of them are of no use. */
export class WalletScreen extends Screen {
  /**
   * The user's account, when it can be used. Otherwise the user reads why and the screen closes; it stays when
   * the account could not be read.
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
