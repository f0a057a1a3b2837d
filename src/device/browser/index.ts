// The functions of a phone, as far as a browser has them.
import { version } from '../../../package.json'
import type { Device, PushExtras } from '../device'
import { exit } from './backButton'
import { pay, scan } from './dialogs'
import { choosePictures, read, takePhoto } from './pictures'
import { secrets } from './secrets'
import './droppedFiles'

let deviceId: string | undefined

export const browser: Device = {
  platform: 'web',
  secrets,
  offerSteering: (steering) => Object.assign(window, { steering }),
  storage: {
    get: async (key) => localStorage.getItem(key) ?? undefined,
    set: async (key, value) => localStorage.setItem(key, value),
    remove: async (key) => localStorage.removeItem(key),
  },
  shell: {
    versionName: async () => version,
    versionCode: async () => '',
    async deviceId() {
      deviceId ??= localStorage.getItem('device_id') ?? crypto.randomUUID()
      await browser.storage.set('device_id', deviceId).catch(() => {}) // in a full browser, it counts until the page closes
      return deviceId
    },
    exit, // browsers don't let a page close the user's tab
    forgetCookies: async () => {},
    hideSplash() {},
    overlayStatusBar() {},
    defaultStatusBar() {},
    lightStatusBar() {},
  },
  push: {
    start: async () => {},
    registrationId: async () => '',
    onTapped: (react) => onPush('tapped', react),
    onReceived: (react) => onPush('received', react),
  },
  camera: { takePhoto, choosePictures }, // not loaded on demand: Safari opens a file chooser only right after the tap
  files: {
    folder: () => '',
    download: async () => {
      throw new Error('a browser has no app folder')
    },
    read: async (address) => read(address),
    pictureAddress: (address) => address,
    open: async (address) => openTab(address),
  },
  scanner: { scan },
  browser: {
    openOutside: openTab,
    openInside: openTab,
  },
  apps: {
    isInstalled: async () => false,
    open: async (id) => {
      throw new Error(`${id} is not installed`)
    },
  },
  wechat: {
    // The dialog that stands in for WeChat takes no money, so only the demo schools have it (see `deployment.ts`).
    isInstalled: async () => location.hostname.startsWith('127.'),
    sendPaymentRequest: pay,
  },
  dialer: {
    call: (number) => location.assign(`tel:${number}`),
    callAtOnce: (number) => location.assign(`tel:${number}`), // a browser always asks first
  },
}

/** Simulates a push from a test or the console: new CustomEvent('push', { detail: { kind, extras } }). */
type PushEvent = CustomEvent<{ kind: 'tapped' | 'received'; extras?: PushExtras }>

function onPush(kind: PushEvent['detail']['kind'], react: (extras?: PushExtras) => void): void {
  window.addEventListener('push', (event) => {
    const { detail } = event as PushEvent
    if (detail.kind === kind) react(detail.extras)
  })
}

/** Opens a page in a new tab. Chat apps have browsers without tabs: there it replaces the app until the user goes back. */
function openTab(url: string): void {
  if (!url.startsWith('http')) return location.assign(url) // "tel:" and "mailto:" open another app, not a page
  const tab = window.open(url, '_blank') // with "noopener", the result would always be null
  if (tab) tab.opener = null
  else location.assign(url)
}
