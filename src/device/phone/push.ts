import { registerPlugin } from '@capacitor/core'
import type { JPushPlugin, ReceiveNotificationData } from 'capacitor-plugin-jpush'
import type { Push, PushExtras } from '../device'

// On Android, `native` has a plug-in in its place that keeps a tap which started the app.
const jpush = registerPlugin<JPushPlugin>('JPush')

export const push: Push = {
  async start() {
    await jpush.startJPush() // fails without a key, so that the user is asked nothing in vain
    askOnce().catch(() => {}) // the app may be told its id whether or not it may show notifications
  },

  async registrationId() {
    // After the first start, the push service takes some seconds to assign one.
    for (let tries = 0; tries < 30; tries++) {
      const { registrationId } = await jpush.getRegistrationID()
      if (registrationId) return registrationId
      await new Promise((resolve) => setTimeout(resolve, 2000))
    }
    return ''
  },

  onTapped: (react) => listen('notificationOpened', react),
  onReceived: (react) => listen('notificationReceived', react),
}

/** Android 13 and newer show no notification before the user has allowed it. */
async function askOnce(): Promise<void> {
  const { permission } = await jpush.checkPermissions()
  // The plug-in never answers a request for what it has already.
  if (permission === 'prompt') await jpush.requestPermissions()
}

function listen(
  event: 'notificationOpened' | 'notificationReceived',
  react: (extras?: PushExtras) => void,
): void {
  const hear = (notification: ReceiveNotificationData) => react(extrasOf(notification))
  // Without the plug-in there are no events; `start` reports that failure.
  jpush.addListener(event as 'notificationOpened', hear).catch(() => {})
}

/** What the server sent along, and the text that the user saw, under the name that Android's SDK gives it. */
function extrasOf({ content, rawData }: ReceiveNotificationData): PushExtras {
  return { 'cn.jpush.android.ALERT': content, ...rawData.extra }
}
