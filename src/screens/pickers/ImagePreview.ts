import { unlessGivenUp } from '../../backend/stage'
import { Screen } from '../../ui/screen/Screen'

/** Shows the picture of a field, and lets the user replace it. */
export class ImagePreview extends Screen<'ImagePreview'> {
  fileurl = this.navParams.get('fileurl') ?? ''
  readonly = this.navParams.get('readonly') ?? false
  /** The local address of the picture chosen from the album. It shows only once it is uploaded. */
  chosen = ''

  get picture(): string {
    return this.fileurl && this.api.fileAddress(this.fileurl)
  }

  /** Chooses a picture. Uses the camera directly, so that a toast can show the reason for a failure. */
  async open() {
    try {
      const [path] = await this.app.device.camera.choosePictures({ width: 800, limit: 1, quality: 100 })
      if (path) this.chosen = path
    } catch (error) {
      this.api.presentToast(error instanceof Error ? error.message : String(error))
    }
  }

  async upload() {
    const { files, stage } = this.app
    const upload = files.uploadAsJpeg(this.chosen)
    const stored = await unlessGivenUp(stage, upload, 'Uploading...', '已取消上传')
    if (!stored) return
    this.fileurl = stored.fileurl
    this.api.presentToast('Image uploaded successfully')
  }

  submit() {
    return this.close({ fileurl: this.fileurl })
  }
}
