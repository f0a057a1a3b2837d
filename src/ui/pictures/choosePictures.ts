import { camera, images as album } from 'ionicons/icons'
import type { Services } from '../../backend/services'

/** What the camera plug-in says, and a browser, when the user has cancelled. */
const cancelled = /User cancelled|没有选择图片/

/** Lets the user pick from the album or take a photo. Returns local paths; none when cancelled. */
export async function choosePictures({ api, stage, images }: Services, limit?: number): Promise<string[]> {
  const source = await stage.choose('选择照片', [
    { text: '相册', icon: album },
    { text: '相机', icon: camera },
  ])
  if (source === undefined) return []
  try {
    return await (source ? images.takePhotoOrVideo() : images.choosePictures(limit))
  } catch (reason) {
    if (!cancelled.test(String(reason)))
      api.presentToast('没有取得图片，请换一张，或允许本应用使用相机和照片')
    return []
  }
}
