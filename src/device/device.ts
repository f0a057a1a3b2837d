// The device interfaces. Each has a native implementation (`phone/`) and one for browsers (`browser/`).

export interface Device {
  platform: 'android' | 'ios' | 'web'
  /** Plain texts that survive a restart. */
  storage: Store
  /** The same for secrets: encrypted, and out of reach of backups and other apps. */
  secrets: Store
  shell: Shell
  push: Push
  camera: Camera
  files: Files
  scanner: Scanner
  browser: Browser
  apps: OtherApps
  wechat: Wechat
  dialer: Dialer
  /** Absent where no other app can start this one. */
  launch?: Launch
  /** Only a browser has this: on a phone, nothing outside the app can open its screens. */
  offerSteering?(steering: Steering): void
}

/** What a test, or a developer at the console, finds as `window.steering`. */
export interface Steering {
  open(screen: string, params?: Record<string, unknown>): Promise<void>
  /** Closes every screen above the first. */
  closeAll(): Promise<unknown>
}

export interface Store {
  get(key: string): Promise<string | undefined>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

export interface Shell {
  versionName(): Promise<string>
  /** Returns the build number of the installed package; empty in a browser. */
  versionCode(): Promise<string>
  /** Returns the phone's unique id; a browser generates and stores one. */
  deviceId(): Promise<string>
  /** Deletes all cookies, which ends the sessions with the servers. Does nothing in a browser, where a page can't. */
  forgetCookies(): Promise<void>
  hideSplash(): void
  /** Lets the app draw under the status bar. */
  overlayStatusBar(): void
  defaultStatusBar(): void
  /** Light status bar text, for a coloured header. */
  lightStatusBar(): void
  exit(): void
}

/** What a notification carries besides its text. */
export type PushExtras = Record<string, string | undefined>

export interface Push {
  /** Fails without the push service, or without a key for it. */
  start(): Promise<void>
  registrationId(): Promise<string>
  onTapped(react: (extras?: PushExtras) => void): void
  onReceived(react: (extras?: PushExtras) => void): void
}

/** Returns local URLs that `Files.read` accepts. Rejects when the user cancels. */
export interface Camera {
  takePhoto(options: { width: number }): Promise<string>
  choosePictures(options: { width?: number; limit?: number; quality?: number }): Promise<string[]>
}

export interface Files {
  /** Returns the address of an app folder, ending in "/"; empty where there is none, as in a browser. */
  folder(name: string): string
  /** Downloads a file, unless it exists already. */
  download(url: string, address: string): Promise<void>
  read(address: string): Promise<File>
  /** Returns an address that an <img> of the app can show. */
  pictureAddress(address: string): string
  open(address: string, mimeType: string): Promise<void>
}

export interface Scanner {
  /** Returns the text of a QR or bar code; undefined when the user cancelled. */
  scan(): Promise<string | undefined>
}

export interface Browser {
  openOutside(url: string): void
  /** Opens a page in a browser inside the app. No screen uses this. */
  openInside(url: string): void
}

/** No screen uses this. */
export interface OtherApps {
  isInstalled(id: string): Promise<boolean>
  open(id: string): Promise<void>
}

/** The account that another app hands over. It holds a password: never log it. */
export type LaunchExtras = Partial<Record<'school' | 'user_number' | 'pwd', string>>

export interface Launch {
  /** Resolves to undefined if the app was started by the user, not by another app. */
  extras(): Promise<LaunchExtras | undefined>
}

export interface WxPayParams {
  partnerid: string
  prepayid: string
  noncestr: string
  timestamp: string
  sign: string
  appId: string
  payKey: string
}

export interface Wechat {
  isInstalled(): Promise<boolean>
  /**
   * Rejects with WeChat's reason if the payment was cancelled or refused. Resolves to "unknown" if the user came back
   * without a result from WeChat. The payment may have succeeded then.
   */
  sendPaymentRequest(payment: WxPayParams): Promise<'unknown' | void>
}

export interface Dialer {
  /** Opens the phone's dialer with this number. The user starts the call. */
  call(number: string | number): void
  /** Starts the call at once. Does the same as `call` if the phone doesn't allow that. */
  callAtOnce(number: string): void
}
