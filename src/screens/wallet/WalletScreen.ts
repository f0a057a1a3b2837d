import { itself } from '../../backend/Fact'
import type { Params } from '../../backend/stage'
import { getPayAccountByUId, troubleWith, type PayAccount } from '../../campus/wallet/account'
import { Screen } from '../../ui/screen/Screen'

export const outOfOrder = '您的账号异常,或者已经被冻结,请联系管理员!'
export const noAccount = '没有您的支付账户,请联系管理员!'

export type Reasons = [outOfOrder: string, missing?: string]

/** The base of wallet screens, most of which need a usable account. */
export class WalletScreen<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  /** The messages for an account that can't be used. */
  protected reasons: Reasons = [outOfOrder]
  /** The user's account. The screen closes if the account can't be used, but stays if it could not be read. */
  account = this.shows(
    (_: void, isWanted) => this.usable(getPayAccountByUId(this.app, isWanted), isWanted, ...this.reasons),
    { as: itself, isOnDemand: true },
  )

  /** Returns the account. If it can't be used, closes the screen with the reason and returns undefined. */
  protected async usable(
    reading: Promise<PayAccount | undefined>,
    isWanted: () => boolean,
    ...reasons: Reasons
  ): Promise<PayAccount | undefined> {
    const account = await reading
    const trouble = account && troubleWith(account, ...reasons)
    if (!trouble) return account
    if (isWanted()) await this.leave(trouble)
    return undefined
  }
}
