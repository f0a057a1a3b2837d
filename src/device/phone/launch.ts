import { Capacitor, registerPlugin } from '@capacitor/core'
import type { Launch, LaunchExtras } from '../device'

/** From `native`, for Android alone: no other app can start this one on iOS. */
interface AppLaunch {
  getExtras(): Promise<{ extras?: LaunchExtras }>
}

const appLaunch = registerPlugin<AppLaunch>('AppLaunch')

export const launch: Launch | undefined = Capacitor.isPluginAvailable('AppLaunch')
  ? { extras: async () => (await appLaunch.getExtras()).extras }
  : undefined
