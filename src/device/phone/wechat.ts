import { Capacitor, registerPlugin } from '@capacitor/core'
import type { CapacitorWechatPlugin } from '@capgo/capacitor-wechat'
import type { Wechat } from '../device'

const plugin = registerPlugin<CapacitorWechatPlugin>('CapacitorWechat')

export const wechat: Wechat = {
  isInstalled: async () =>
    Capacitor.isPluginAvailable('CapacitorWechat') && (await plugin.isInstalled()).installed,

  async sendPaymentRequest(payment) {
    const { signedRequest } = await import('./wechatRequest')
    // On iOS the generated project names the app to WeChat, with the link that leads back.
    if (Capacitor.getPlatform() === 'android') await plugin.initialize({ appId: payment.appId })
    await plugin.sendPaymentRequest(signedRequest(payment))
  },
}
