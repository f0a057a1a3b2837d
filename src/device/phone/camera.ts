import type { CameraPlugin, CameraResultType, CameraSource } from '@capacitor/camera'
import { registerPlugin } from '@capacitor/core'
import type { Camera } from '../device'

// Registered by hand: the package's entry point would add a camera for browsers to the start-up code.
const plugin = registerPlugin<CameraPlugin>('Camera')

export const camera: Camera = {
  async takePhoto({ width }) {
    const photo = await plugin.getPhoto({
      source: 'CAMERA' as CameraSource,
      resultType: 'uri' as CameraResultType,
      width,
    })
    return photo.path!
  },

  async choosePictures(wish) {
    const { photos } = await plugin.pickImages(wish)
    // Android's album ignores a limit of one.
    return photos.slice(0, wish.limit).map((photo) => photo.path!)
  },
}
