import { camera, images as album } from 'ionicons/icons'
import type { Services } from '../../backend/services'

/** Lets the user pick from the album or take a photo. Returns local paths; none when cancelled. */
export async function choosePictures({ stage, images }: Services, limit?: number): Promise<string[]> {
  const source = await stage.choose('选择照片', [
    { text: '相册', icon: album },
    { text: '相机', icon: camera },
  ])
  if (source === undefined) return []
  return source ? images.takePhotoOrVideo() : images.choosePictures(limit)
}
