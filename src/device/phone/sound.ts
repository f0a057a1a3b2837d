import { Capacitor, registerPlugin } from '@capacitor/core'
import { ring } from '../browser/sound'
import type { Sound } from '../device'

/** The native side, under the name "ostrel_play_audio", plays the new-order sound for ["1"] and answers at once. */
interface PlayAudio {
  coolMethod(call: { args: [string] }): Promise<void>
}

const playAudio = registerPlugin<PlayAudio>('ostrel_play_audio')

export const sound: Sound = {
  async coolMethod(argument) {
    if (Capacitor.isPluginAvailable('ostrel_play_audio')) await playAudio.coolMethod({ args: [argument] })
    else if (argument === '1') ring() // a courier must hear of an order also in a build without the plug-in
  },
}
