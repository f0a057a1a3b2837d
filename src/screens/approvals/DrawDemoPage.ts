import { unlessGivenUp } from '../../backend/stage'
import { Screen } from '../../ui/screen/Screen'

/** The signature pad. Uploads the signature and closes with the stored file. */
export class DrawDemoPage extends Screen {
  /** Uploads the signature. `picture` is undefined if the user has drawn nothing. */
  async postImg(picture: Blob | undefined): Promise<void> {
    if (!picture) return this.api.presentToast('您还没有签名！')
    const { files, stage } = this.app
    const signature = await unlessGivenUp(stage, files.uploadDrawing(picture), '签名中...', '已取消上传')
    if (!signature) return
    this.api.presentToast('签名成功！')
    await this.close({ fileurl: signature.fileurl })
  }
}
