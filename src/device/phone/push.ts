import { registerPlugin } from '@capacitor/core'
import type { JPushPlugin, ReceiveNotificationData } from 'capacitor-plugin-jpush'
import type { Push, PushExtras } from '../device'

// On Android, a plug-in in `native` replaces this one. It keeps the tapped notification if that tap started the app.
const jpush = registerPlugin<JPushPlugin>('JPush')

export const push: Push = {
  async start() {
    await jpush.startJPush() // fails without a key; the user is then not asked for permission
    askOnce().catch(() => {}) // not awaited: the registration id doesn't need the permission
  },

  async registrationId() {
    // After the first start, the push service takes some seconds to assign an id.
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

/** Asks the user to allow notifications, which Android 13 and newer require. */
async function askOnce(): Promise<void> {
  const { permission } = await jpush.checkPermissions()
  // If the permission is already granted, the plug-in never answers a request for it.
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

/** Returns the data that the server sent along, and the notification's text under the name that Android's SDK uses. */
function extrasOf({ content, rawData }: ReceiveNotificationData): PushExtras {
  return { 'cn.jpush.android.ALERT': content, ...rawData.extra }
}
