import { Capacitor, registerPlugin } from '@capacitor/core'
import type { CapacitorWechatPlugin } from '@capgo/capacitor-wechat'
import type { Wechat } from '../device'

const plugin = registerPlugin<CapacitorWechatPlugin>('CapacitorWechat')

export const wechat: Wechat = {
  isInstalled: async () =>
    Capacitor.isPluginAvailable('CapacitorWechat') && (await plugin.isInstalled()).installed,

  async sendPaymentRequest(payment) {
    const { signedRequest } = await import('./wechatRequest')
    // On iOS, the generated project already has the app id, and the link that leads back to the app.
    if (Capacitor.getPlatform() === 'android') await plugin.initialize({ appId: payment.appId })
    return Promise.race([plugin.sendPaymentRequest(signedRequest(payment)), backWithoutResult()])
  },
}

/**
 * Resolves three seconds after the app has returned to the foreground. WeChat sends no result if the user comes back
 * through the list of open apps. Otherwise its result arrives right after the return, and so before this.
 */
function backWithoutResult(): Promise<'unknown'> {
  return new Promise((resolve) => {
    document.addEventListener('visibilitychange', function look() {
      if (document.hidden) return
      document.removeEventListener('visibilitychange', look)
      setTimeout(() => resolve('unknown'), 3000)
    })
  })
}
