import { ref } from 'vue'
import type { Device } from '../device/device'
import type { Api } from './api'
import { suffixOf } from './files'
import type { Value } from './tables'

/** Pictures of stored files, and pictures from the phone. */
export class ImageService {
  /** Incremented when the connection may be back; pictures that failed to load watch it and retry. */
  readonly tries = ref(0)

  constructor(
    private api: Api,
    private device: Device,
  ) {}

  /** Returns the URL of a picture, or a file-type icon for any other file. */
  fileurl2ImgUrl(fileurl: string | undefined): string {
    if (!fileurl) return ''
    const suffix = suffixOf(fileurl)
    if (['jpe', 'jpg', 'png'].includes(suffix)) return this.api.fileAddress(fileurl)
    return `assets/upload/${typeIcons[suffix] ?? 'file'}.png`
  }

  getImageFinalThumbnailUrl(fileurl?: string | null): string {
    return this.fileurl2ImgUrl(thumbnailOf(fileurl))
  }

  /**
   * Returns the `src` for a stored picture; empty without a path, and for the "assets/" paths that some rows hold.
   * Android's web view evicts its cache quickly, so pictures are cached as files there.
   */
  async keptPicture(path?: Value): Promise<string> {
    if (!path || typeof path === 'number' || path.includes('assets/')) return ''
    const address = this.api.fileAddress(path)
    const { files, platform } = this.device
    const folder = platform === 'android' && files.folder('img')
    if (!folder) return address

    const { md5 } = await import('js-md5')
    const kept = folder + md5(address)
    // A picture that can't be stored is shown from its URL, such as an SVG, which `download` takes for a web page.
    return files.download(address, kept).then(
      () => files.pictureAddress(kept),
      () => address,
    )
  }

  /** Returns the path of a new photo. Rejects if there is none, also when the user cancelled. */
  async takePhotoOrVideo(): Promise<string[]> {
    return [await this.device.camera.takePhoto({ width: 800 })]
  }

  /** Rejects like `takePhotoOrVideo`. */
  choosePictures(limit?: number): Promise<string[]> {
    return this.device.camera.choosePictures({ width: 800, limit })
  }
}

const thumbnail = 'fwsu_300'

/** Returns the stored path of a picture's thumbnail, for `StoredPicture`; empty without a picture. */
export function thumbnailOf(picture: unknown): string {
  const path = String(picture ?? '')
  return !path || path.includes(thumbnail) ? path : imageAdapterUrl(path)
}

/** Returns the thumbnail path of a picture: "/2018/a.jpg" has "/2018/a_fwsu_300.jpg". */
function imageAdapterUrl(fileurl: string): string {
  const dot = Math.max(fileurl.indexOf('.'), 0)
  return `${fileurl.slice(0, dot)}_${thumbnail}${fileurl.slice(dot)}`
}

const typeIcons: Record<string, string> = {
  doc: 'docx',
  docx: 'docx',
  pdf: 'pdf',
  gif: 'gif',
  mp3: 'mp3',
  ppt: 'pptx',
  pptx: 'pptx',
  pps: 'pptx',
  apk: 'apk',
  mp4: 'video',
  mpg: 'video',
  rmvb: 'video',
  txt: 'txt',
  xls: 'xlsx',
  xlsx: 'xlsx',
  rar: 'rar',
  zip: 'rar',
}
