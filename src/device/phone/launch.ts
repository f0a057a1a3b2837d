import { Capacitor, registerPlugin } from '@capacitor/core'
import type { Launch, LaunchExtras } from '../device'

/** The plug-in in `native`, for Android only: on iOS no other app can start this one. */
interface AppLaunch {
  getExtras(): Promise<{ extras?: LaunchExtras }>
}

const appLaunch = registerPlugin<AppLaunch>('AppLaunch')

export const launch: Launch | undefined = Capacitor.isPluginAvailable('AppLaunch')
  ? { extras: async () => (await appLaunch.getExtras()).extras }
  : undefined
