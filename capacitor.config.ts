import type { CapacitorConfig } from '@capacitor/cli'
import { oldestSupported } from './package.json'

const config: CapacitorConfig = {
  appId: 'school.campus.app',
  appName: '校园',
  webDir: 'dist',
  loggingBehavior: 'none', // the bridge would log every call with its arguments, passwords included
  android: { minWebViewVersion: oldestSupported.androidWebView },
  server: {
    // Many schools serve plain http. A page under https could not show their pictures.
    androidScheme: 'http',
    cleartext: true,
  },
  plugins: {
    // Native HTTP needs no CORS headers from the schools, and keeps each server's cookies.
    CapacitorHttp: { enabled: true },
    CapacitorCookies: { enabled: true },
    SystemBars: { initialViewportFitValueHint: 'cover' }, // as in index.html; keeps the first frame from jumping
    SplashScreen: { launchAutoHide: false }, // the first screen hides it
  },
}

export default config
