import type { Sound } from './device'

/** The web view plays it, on phones as in browsers. */
export const sound: Sound = {
  async coolMethod(argument) {
    if (argument === '1') (await import('./ring')).ring()
  },
}
