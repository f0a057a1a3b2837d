import type { Device } from './device'

/** The phone that the app runs on, or the browser in its place. Only the side that is needed gets loaded. */
export async function findDevice(): Promise<Device> {
  return isPhone() ? (await import('./phone')).findPhone() : (await import('./browser')).browser
}

// The native shell puts its bridge there before any script of ours runs.
function isPhone(): boolean {
  const { Capacitor } = window as { Capacitor?: { isNativePlatform?(): boolean } }
  return !!Capacitor?.isNativePlatform?.()
}
