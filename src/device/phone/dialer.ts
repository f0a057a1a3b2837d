import { AppLauncher } from '@capacitor/app-launcher'
import { registerPlugin } from '@capacitor/core'
import type { Dialer } from '../device'

/** From `native`, for Android alone: iOS always asks. Rejects where the user allows no calls. */
interface DirectCall {
  place(call: { number: string }): Promise<void>
}

const directCall = registerPlugin<DirectCall>('DirectCall')

export const dialer: Dialer = {
  call(number) {
    AppLauncher.openUrl({ url: `tel:${number}` }).catch((error) => console.warn('no dialer:', String(error)))
  },
  callAtOnce(number) {
    directCall.place({ number }).catch(() => dialer.call(number))
  },
}
