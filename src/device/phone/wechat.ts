import { registerPlugin } from '@capacitor/core'
import type { Wechat, WxPayParams } from '../device'

/**
 * What the app's native side answers for the WeChat SDK, under the plug-in name "Wechat":
 * - `isInstalled` tells whether the phone has the WeChat app.
 * - `sendPaymentRequest` registers `appId`, signs the request with `payKey` and opens WeChat. It answers when
 *   the user is back, and fails with WeChat's reason unless the payment was made.
 */
interface WechatPlugin {
  isInstalled(): Promise<{ installed: boolean }>
  sendPaymentRequest(payment: WxPayParams): Promise<void>
}

const plugin = registerPlugin<WechatPlugin>('Wechat')

export const wechat: Wechat = {
  isInstalled: async () => (await plugin.isInstalled()).installed,
  sendPaymentRequest: (payment) => plugin.sendPaymentRequest(payment),
}
