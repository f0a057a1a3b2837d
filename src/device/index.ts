import type { Device } from './device'

/** Loads only the implementation that is needed: native or browser. */
export async function findDevice(): Promise<Device> {
  return isPhone() ? (await import('./phone')).findPhone() : (await import('./browser')).browser
}

// The native shell injects its bridge before any script of ours runs.
function isPhone(): boolean {
  const { Capacitor } = window as { Capacitor?: { isNativePlatform?(): boolean } }
  return !!Capacitor?.isNativePlatform?.()
}
