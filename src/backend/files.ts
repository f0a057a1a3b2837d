import type { Device } from '../device/device'
import type { Api } from './api'
import { morePatience, postForm } from './http'
import { eq, reading, type Response } from './records'
import type { Value } from './tables'

/** A stored file. Files of one group share a `file_no`. */
export interface FileInfo {
  src_name?: string
  fileurl: string
  file_no?: string
}

/** Uploads, downloads and deletes files. Shows its own failure toasts. */
export class FileService {
  constructor(
    private api: Api,
    private device: Device,
  ) {}

  /** Uploads local files in one request, into the group `file_no` if given. Undefined on failure. */
  uploadFile(paths: string[], file_no?: string): Promise<FileInfo[] | undefined> {
    return this.upload('?serviceName=srv_qvfile_service&interfaceName=add', async (form) => {
      for (const path of paths) {
        const file = await this.device.files.read(path)
        // The camera plug-in names album pictures ".jpeg", a suffix that no app of the school shows or opens.
        form.append('file', file, file.name.replace(/\.jpeg$/i, '.jpg'))
      }
      if (file_no) form.append('file_no', file_no)
    })
  }

  /** Sends a picture that was drawn in the app. */
  async uploadDrawing(picture: Blob): Promise<FileInfo | undefined> {
    const stored = await this.upload('?scgj=1', (form) => {
      form.append('file', picture, 'image.png')
      form.append('serviceName', 'srv_qvfile_service')
      form.append('interfaceName', 'add')
    })
    return stored?.[0]
  }

  /** Uploads a picture as "image.jpg". This upload names the service both in the headers and in the form. */
  async uploadAsJpeg(path: string): Promise<FileInfo | undefined> {
    const service = { serviceName: 'srv_qvfile_service', interfaceName: 'add' }
    const fill = async (form: FormData) => {
      const picture = await this.device.files.read(path)
      form.append('file', new File([picture], 'image.jpg', { type: 'image/jpeg' }))
      for (const [name, value] of Object.entries(service)) form.append(name, value)
    }
    return (await this.upload('', fill, service))?.[0]
  }

  /** Deletes a stored file. Resolves to true if the server confirms it. */
  async removeFile({ fileurl }: FileInfo): Promise<boolean> {
    const answer = await this.api.post_url(`${this.api.url}/deleteFile`, { fileurl }, morePatience)
    // `state` is a message for the user. Only if it is the word "FAILURE", the message is in `resultMessage`.
    const hasMessage = answer && answer.state !== 'FAILURE'
    this.api.presentToast(hasMessage ? answer.state : answer?.resultMessage || '操作失败')
    return answer?.resultCode === 'SUCCESS'
  }

  /** Returns the files of a group; undefined when the read failed. */
  async filesOf(
    file_no: Value,
    colNames: (keyof FileInfo | '*')[] = ['src_name', 'fileurl', 'file_no'],
  ): Promise<FileInfo[] | undefined> {
    const answer = await this.api.select(
      reading('srv_qvfile_service', [eq('file_no', file_no)], { colNames }),
    )
    return answer?.data as FileInfo[] | undefined
  }

  /**
   * Opens a stored file. A phone downloads it once and hands it to another app, unless `isWanted` is false by then: the
   * other app would cover what the user is doing now.
   */
  async openFile({ fileurl }: FileInfo, isWanted = () => true): Promise<void> {
    if (!fileurl) return this.api.presentToast('文件下载失败,请稍候在试!')
    const { files, browser, platform } = this.device
    const address = this.api.fileAddress(fileurl)
    if (platform === 'web') return browser.openOutside(address)

    const name = fileurl.slice(fileurl.lastIndexOf('/') + 1)
    const mimeType = getFileContexttype(name, platform)
    if (!mimeType) return this.api.presentToast('暂不支持当前文件类型!')
    // The server's file name is not a safe path, and several files may share it. The suffix is one of `mimeTypes`.
    const { md5 } = await import('js-md5')
    const kept = `${files.folder('file')}${md5(address)}.${suffixOf(name)}`
    try {
      await files.download(address, kept)
    } catch {
      return this.api.presentToast('文件下载失败,请稍候在试!')
    }
    if (!isWanted()) return
    await files.open(kept, mimeType).catch(() => this.api.presentToast('文件打开错误!' + name))
  }

  private async upload(
    query: string,
    fill: (form: FormData) => void | Promise<void>,
    headers?: Record<string, string>,
  ): Promise<FileInfo[] | undefined> {
    try {
      const form = new FormData()
      await fill(form)
      const address = `${this.api.url}/upload${query}`
      const answer = await this.api.inSession(() =>
        postForm<FileInfo | FileInfo[] | Response>(address, form, headers),
      )
      const stored = [answer].flat() as (FileInfo & Response)[]
      if (stored[0]?.fileurl) return stored
      this.api.presentToast(stored[0]?.resultMessage || uploadFailed)
    } catch (error) {
      console.warn('upload failed:', String(error))
      this.api.presentToast(uploadFailed)
    }
    return undefined
  }
}

const uploadFailed = '上传失败,请稍候再试!'

const mimeTypes: Record<string, string> = {
  doc: 'application/msword',
  docx: 'application/msword',
  pdf: 'application/pdf',
  htm: 'text/x-component',
  html: 'text/x-component',
  jpe: 'image/jpeg',
  jpg: 'image/jpeg',
  gif: 'image/gif',
  mp4: 'video/mpeg4',
  png: 'image/x-png',
  pps: 'application/vnd.ms-powerpoint',
  ppt: 'application/x-ppt',
  apk: 'application/vnd.android.package-archive',
  mp3: 'audio/mp3',
  mpg: 'video/mpg',
  rmvb: 'application/vnd.rn-realmedia-vbr',
  txt: 'text/plain',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.ms-excel',
}

/** Returns the MIME type for the phone's file opener; undefined for unsupported types. */
function getFileContexttype(name: string, platform: Device['platform']): string | undefined {
  const suffix = suffixOf(name)
  return suffix === 'png' && platform === 'ios' ? 'application/x-png' : mimeTypes[suffix]
}

/** Returns the lower-case extension: "pdf" for "/2018/a.PDF". */
export function suffixOf(name: string): string {
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase()
}
