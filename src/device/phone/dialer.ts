import { AppLauncher } from '@capacitor/app-launcher'
import { registerPlugin } from '@capacitor/core'
import type { Dialer } from '../device'

/** The plug-in in `native`, for Android only: iOS always asks first. Rejects if the user has not allowed calls. */
interface DirectCall {
  place(call: { number: string }): Promise<void>
}

const directCall = registerPlugin<DirectCall>('DirectCall')

export const dialer: Dialer = {
  call(number) {
    const url = `tel:${number}`.replace(/[\s\p{Cf}]/gu, '') // iOS 16 refuses an address with blanks
    AppLauncher.openUrl({ url }).catch((error) => console.warn('no dialer:', String(error)))
  },
  callAtOnce(number) {
    directCall.place({ number }).catch(() => dialer.call(number))
  },
}
