import type { CapacitorConfig } from '@capacitor/cli'
import { oldestSupported } from './package.json'

// The keys of your own app. It works without them, except for notifications (`jpush`) and WeChat payments (`wechat`).
const jpush = { appKey: '', cleanBadgeWhenActive: true, debugMode: false }
const wechat = { appId: '', universalLink: '' } // iOS needs the universal link that is registered with WeChat

const config: CapacitorConfig = {
  appId: 'school.campus.app',
  appName: '校园',
  webDir: 'dist',
  loggingBehavior: 'none', // the bridge would log every call with its arguments, passwords included
  android: { minWebViewVersion: oldestSupported.androidWebView },
  ios: { handleApplicationNotifications: false }, // the push plug-in handles them
  server: {
    // Many schools serve plain http. An https page could not show their pictures (mixed content).
    androidScheme: 'http',
    cleartext: true,
  },
  plugins: {
    JPush: jpush,
    CapacitorWechat: wechat,
    // Native HTTP needs no CORS headers from the schools, and keeps each server's cookies.
    CapacitorHttp: { enabled: true },
    CapacitorCookies: { enabled: true },
    SplashScreen: { launchShowDuration: 5000 }, // the first screen hides it, unless the web view is too old to draw one
    SystemBars: {
      style: 'LIGHT', // dark icons in the status bar at the start, even if the phone is in dark mode
      initialViewportFitValueHint: 'cover', // as in index.html; keeps the first frame from jumping
    },
  },
}

export default config
