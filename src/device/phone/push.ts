import { registerPlugin } from '@capacitor/core'
import type { Push, PushExtras } from '../device'

/**
 * What the app's native side answers for the JPush SDK, under the plug-in name "JPush":
 * - `init` starts the SDK, and fails when it can't register with the push service.
 * - `getRegistrationID` gives the id under which the server reaches this phone.
 * - The events tell of a notification that was tapped, and of one that came while the app was open. A tap
 *   that started the app is kept until somebody listens.
 */
interface JPush {
  init(): Promise<void>
  getRegistrationID(): Promise<{ registrationId: string }>
  addListener(
    event: 'notificationOpened' | 'notificationReceived',
    react: (push: Notification) => void,
  ): Promise<unknown>
}

interface Notification {
  extras?: PushExtras
}

const jpush = registerPlugin<JPush>('JPush')

export const push: Push = {
  start: () => jpush.init(),
  registrationId: async () => (await jpush.getRegistrationID()).registrationId,
  onTapped: (react) => listen('notificationOpened', react),
  onReceived: (react) => listen('notificationReceived', react),
}

function listen(event: Parameters<JPush['addListener']>[0], react: (extras?: PushExtras) => void): void {
  // Without the SDK there are no events; `start` reports that failure.
  jpush.addListener(event, ({ extras }) => react(extras)).catch(() => {})
}
