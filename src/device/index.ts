import { version } from '../../package.json'
import type { Device } from './device'

/** The phone that the app runs on, or the browser in its place. Only the side that is needed gets loaded. */
export async function findDevice(): Promise<Device> {
  if (isPhone()) return (await import('./phone')).findPhone(version)
  return (await import('./browser')).findBrowser(version)
}

// The native shell puts its bridge there before any script of ours runs.
function isPhone(): boolean {
  const { Capacitor } = window as { Capacitor?: { isNativePlatform?(): boolean } }
  return !!Capacitor?.isNativePlatform?.()
}
