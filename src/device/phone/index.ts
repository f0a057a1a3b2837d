import { SecureStorage, KeychainAccess } from '@aparajita/capacitor-secure-storage'
import { App } from '@capacitor/app'
import { AppLauncher } from '@capacitor/app-launcher'
import { Browser } from '@capacitor/browser'
import { Capacitor, CapacitorCookies } from '@capacitor/core'
import { Device as Hardware } from '@capacitor/device'
import { Preferences } from '@capacitor/preferences'
import { SplashScreen } from '@capacitor/splash-screen'
import { StatusBar, Style } from '@capacitor/status-bar'
import type { Device } from '../device'
import { camera } from './camera'
import { dialer } from './dialer'
import { findFiles } from './files'
import { launch } from './launch'
import { push } from './push'
import { scanner } from './scanner'
import { wechat } from './wechat'

export async function findPhone(): Promise<Device> {
  return {
    platform: Capacitor.getPlatform() as 'android' | 'ios',
    storage: {
      get: async (key) => (await Preferences.get({ key })).value ?? undefined,
      set: (key, value) => Preferences.set({ key, value }),
      remove: (key) => Preferences.remove({ key }),
    },
    secrets: {
      get: async (key) => ((await SecureStorage.get(key, false)) as string | null) ?? undefined,
      // Bound to this device: a backup restored on another phone must not sign in or pay.
      set: (key, value) =>
        SecureStorage.set(key, value, false, false, KeychainAccess.whenUnlockedThisDeviceOnly),
      remove: async (key) => void (await SecureStorage.remove(key)),
    },
    shell: {
      versionName: async () => (await App.getInfo()).version,
      versionCode: async () => (await App.getInfo()).build,
      deviceId: async () => (await Hardware.getId()).identifier,
      forgetCookies: () => CapacitorCookies.clearAllCookies(),
      hideSplash: () => void SplashScreen.hide(),
      overlayStatusBar: () => void StatusBar.setOverlaysWebView({ overlay: true }),
      // `Light` means dark text on a light background. The app is always light, while `Default` follows the phone.
      defaultStatusBar: () => void StatusBar.setStyle({ style: Style.Light }),
      lightStatusBar: () => void StatusBar.setStyle({ style: isBelowStatusBar() ? Style.Light : Style.Dark }),
      exit: () => void App.exitApp(),
    },
    push,
    camera,
    files: await findFiles(),
    scanner,
    browser: {
      openOutside: (url) => void AppLauncher.openUrl({ url }),
      openInside: (url) => void Browser.open({ url }),
    },
    apps: {
      isInstalled: async (id) => (await AppLauncher.canOpenUrl({ url: id })).value,
      async open(id) {
        const { completed } = await AppLauncher.openUrl({ url: id })
        if (!completed) throw new Error(`${id} can't be opened`)
      },
    },
    wechat,
    dialer,
    launch,
  }
}

/** Capacitor places Android web views before version 140 below the status bar, which is then white like the window. */
function isBelowStatusBar(): boolean {
  const [, version] = /Chrome\/(\d+)/.exec(navigator.userAgent) ?? []
  return Number(version) < 140
}
