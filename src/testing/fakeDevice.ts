import type { Device, Store } from '../device/device'

/** The parts of the phone that a test replaces: the platform, a store, or functions such as `{ scanner: { scan } }`. */
export type DeviceChanges = {
  [Name in keyof Device]?: Device[Name] extends Store ? Store : Partial<Device[Name]>
}

/** Creates an Android phone on which everything succeeds. Its plain and its protected store share `kept`. */
export function fakeDevice(kept: Record<string, string> = {}, changes: DeviceChanges = {}): Device {
  const store = fakeStore(kept)
  return {
    platform: changes.platform ?? 'android',
    storage: changes.storage ?? store,
    secrets: changes.secrets ?? store,
    shell: {
      versionName: async () => '1.4.5',
      versionCode: async () => '10405',
      deviceId: async () => '0123456789abcdef',
      forgetCookies: async () => {},
      hideSplash() {},
      overlayStatusBar() {},
      defaultStatusBar() {},
      lightStatusBar() {},
      exit() {},
      ...changes.shell,
    },
    push: {
      start: async () => {},
      registrationId: async () => 'channel1',
      onTapped() {},
      onReceived() {},
      ...changes.push,
    },
    camera: {
      takePhoto: async () => 'photo.jpg',
      choosePictures: async () => ['picture.jpg'],
      ...changes.camera,
    },
    files: {
      folder: () => '',
      download: async () => {},
      read: async (address) => new File([], address),
      pictureAddress: (address) => address,
      open: async () => {},
      ...changes.files,
    },
    scanner: { scan: async () => undefined, ...changes.scanner },
    browser: { openOutside() {}, openInside() {}, ...changes.browser },
    apps: { isInstalled: async () => true, open: async () => {}, ...changes.apps },
    wechat: { isInstalled: async () => true, sendPaymentRequest: async () => {}, ...changes.wechat },
    dialer: { call() {}, callAtOnce() {}, ...changes.dialer },
    launch: changes.launch && { extras: async () => undefined, ...changes.launch },
  }
}

/** Creates a store in memory. The test reads and changes it through `kept`. */
export function fakeStore(kept: Record<string, string> = {}): Store & { kept: Record<string, string> } {
  return {
    kept,
    get: async (key) => kept[key],
    set: async (key, value) => void (kept[key] = value),
    remove: async (key) => void delete kept[key],
  }
}
