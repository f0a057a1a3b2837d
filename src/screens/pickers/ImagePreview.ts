import { Screen } from '../../ui/Screen'

/** Shows the picture of a field, and lets the user put another one in its place. */
export class ImagePreview extends Screen {
  fileurl: string = this.navParams.get('fileurl') ?? ''
  readonly: boolean = this.navParams.get('readonly') ?? false
  /** The local path of a chosen picture that is not uploaded yet. */
  chosen = ''

  get picture(): string {
    if (this.chosen) return this.app.device.files.pictureAddress(this.chosen)
    return this.fileurl && this.api.fileAddress(this.fileurl)
  }

  async open() {
    const [path] = await this.app.images.choosePictures(1)
    if (path) this.chosen = path
  }

  async upload() {
    const { files, stage } = this.app
    const stored = await stage.whileLoading(files.uploadFile([this.chosen]), 'Uploading...')
    if (!stored?.[0]) return
    this.fileurl = stored[0].fileurl
    this.chosen = ''
    this.api.presentToast('Image uploaded successfully')
  }

  /** A chosen picture is uploaded first, if the user hasn't done so. */
  async submit() {
    if (this.chosen) await this.upload()
    if (!this.chosen) await this.close({ fileurl: this.fileurl })
  }
}
