import type { FileInfo } from '../../backend/files'
import { postForm } from '../../backend/http'
import type { Response } from '../../backend/records'
import { Screen } from '../../ui/Screen'

/** The signature pad. It hands back where the signature is kept, once the school has it. */
export class DrawDemoPage extends Screen {
  /** `picture` is absent while nothing was drawn. */
  async postImg(picture: Blob | undefined): Promise<void> {
    if (!picture) return this.api.presentToast('您还没有签名！')
    const form = new FormData()
    form.append('file', picture, 'image.png')
    form.append('serviceName', 'srv_qvfile_service')
    form.append('interfaceName', 'add')

    const hideLoading = this.app.stage.loading('签名中...')
    const answer = await postForm<FileInfo & Response>(`${this.api.url}/upload?scgj=1`, form).catch(
      () => undefined,
    )
    hideLoading()
    if (!answer?.fileurl) {
      return this.api.presentToast(answer?.resultMessage || '上传失败,请稍候再试!')
    }
    this.api.presentToast('签名成功！')
    await this.close({ fileurl: answer.fileurl })
  }
}
