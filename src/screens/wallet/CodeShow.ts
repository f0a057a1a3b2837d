import type { PayAccount } from '../../campus/wallet/account'
import { getCacheKey } from '../../campus/wallet/tradeKeys'
import { CodeScreen } from './CodeScreen'
import { outOfOrder } from './WalletScreen'

/** Shows the codes from which a merchant's terminal takes a payment. Each pays once, and lives for a minute. */
export class CodeShow extends CodeScreen {
  /** The trade key that the codes carry. */
  currKey = ''
  private myAccount?: PayAccount

  protected async makeCode() {
    this.myAccount = await this.usableAccount(outOfOrder)
    if (this.myAccount) await this.getMiyao(this.myAccount)
  }

  protected onExpired() {
    return this.getMiyao(this.myAccount!)
  }

  private async getMiyao(account: PayAccount) {
    const isWanted = this.asking('key')
    for (let ask = 1; ask <= 4; ask++) {
      const key = await getCacheKey(this.app, account)
      if (!isWanted()) return
      if (!key) continue
      const device = await this.app.device.shell.deviceId()
      this.currKey = key
      return this.showFor(60, `tno=02&signature=${key}&dev=${device}`)
    }
    this.api.mention('没有发现密钥，请稍候重试!')
  }
}
