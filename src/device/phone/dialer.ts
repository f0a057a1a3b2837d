import { AppLauncher } from '@capacitor/app-launcher'
import { registerPlugin } from '@capacitor/core'
import type { Dialer } from '../device'

/** The native side, under the name "DirectCall", places the call, and rejects where the phone doesn't allow it. */
interface DirectCall {
  place(call: { number: string }): Promise<void>
}

const directCall = registerPlugin<DirectCall>('DirectCall')

export const dialer: Dialer = {
  call(number) {
    AppLauncher.openUrl({ url: `tel:${number}` }).catch((error) => console.warn('no dialer:', String(error)))
  },
  callAtOnce(number) {
    // Also a build without the plug-in rejects.
    directCall.place({ number }).catch(() => dialer.call(number))
  },
}
