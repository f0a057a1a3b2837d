import { registerPlugin } from '@capacitor/core'
import type { Sound } from '../device'

/** The native side, under the name "ostrel_play_audio", plays the new-order sound for ["1"] and answers at once. */
interface PlayAudio {
  coolMethod(call: { args: [string] }): Promise<void>
}

const playAudio = registerPlugin<PlayAudio>('ostrel_play_audio')

export const sound: Sound = {
  coolMethod: (argument) => playAudio.coolMethod({ args: [argument] }),
}
