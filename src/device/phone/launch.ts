import { Capacitor, registerPlugin } from '@capacitor/core'
import type { Launch, LaunchExtras } from '../device'

/** The native side, under the name "AppLaunch", answers with the extras that the app was started with, if any. */
interface AppLaunch {
  getExtras(): Promise<{ extras?: LaunchExtras }>
}

const appLaunch = registerPlugin<AppLaunch>('AppLaunch')

export const launch: Launch | undefined = Capacitor.isPluginAvailable('AppLaunch')
  ? { extras: async () => (await appLaunch.getExtras()).extras }
  : undefined
