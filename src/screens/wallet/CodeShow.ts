import { getCacheKey } from '../../campus/wallet/tradeKeys'
import { CodeScreen, type PayCode } from './CodeScreen'

/** Shows the code that a merchant scans to take a payment. Each code works once, and expires after a minute. */
export class CodeShow extends CodeScreen {
  title = '付款二维码'
  hint = '扫一扫，向商家付款'

  protected async makeCode(isWanted: () => boolean): Promise<PayCode | undefined> {
    const account = await this.account.known()
    if (!account) return undefined
    for (let ask = 1; ask <= 4 && isWanted(); ask++) {
      const key = await getCacheKey(this.app, account)
      if (!key) continue
      const device = await this.app.device.shell.deviceId()
      return { key, text: `tno=02&signature=${key}&dev=${device}`, seconds: 60 }
    }
    if (isWanted()) this.api.mention('没有发现密钥，请稍候重试!')
    return undefined
  }

  protected onExpired() {
    return this.code.refresh()
  }
}
