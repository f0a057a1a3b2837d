// In a browser, the file chooser replaces the camera and the album.

interface Wish {
  width?: number
  limit?: number
  capture?: 'environment'
}

export async function takePhoto({ width }: Wish): Promise<string> {
  const [photo] = await choosePictures({ width, limit: 1, capture: 'environment' })
  return photo!
}

export async function choosePictures({ width, limit, capture }: Wish): Promise<string[]> {
  const chooser = document.createElement('input')
  chooser.type = 'file'
  chooser.accept = 'image/*'
  chooser.multiple = limit !== 1
  chooser.hidden = true
  if (capture) chooser.capture = capture
  document.body.append(chooser) // outside the page, it may be garbage-collected before the user has chosen
  try {
    await new Promise((resolve, reject) => {
      chooser.onchange = resolve
      chooser.oncancel = () => reject(new Error('没有选择图片'))
      chooser.click()
    })
    const files = [...chooser.files!].slice(0, limit)
    return await Promise.all(files.map(async (file) => handOver(await redraw(file, width))))
  } finally {
    chooser.remove()
  }
}

const handedOver = new Map<string, File>()

export function read(address: string): File {
  const file = handedOver.get(address)
  if (!file) throw new Error(`no file at ${address}`)
  return file
}

function handOver(file: File): string {
  const address = URL.createObjectURL(file)
  handedOver.set(address, file)
  return address
}

/**
 * Draws a picture anew, as phones do: not wider than `wanted`, without its EXIF data, which can say where it was taken,
 * and as a JPEG if the app can't show its type, such as WebP. Rejects if the browser can't read the picture: Chrome reads
 * no HEIC, and most of the others could not see it either.
 */
async function redraw(file: File, wanted = Infinity): Promise<File> {
  const picture = await createImageBitmap(file).catch(() => {
    throw new Error('无法读取这张图片，请换一张')
  })
  if (file.type === 'image/gif') return file // a canvas can't write one

  const width = Math.min(picture.width, wanted)
  const canvas = new OffscreenCanvas(width, Math.round((picture.height * width) / picture.width))
  const brush = canvas.getContext('2d')!
  const isPng = file.type === 'image/png'
  if (!isPng) {
    brush.fillStyle = '#fff' // a JPEG has no transparent parts
    brush.fillRect(0, 0, canvas.width, canvas.height)
  }
  brush.imageSmoothingQuality = 'high'
  brush.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const type = isPng ? file.type : 'image/jpeg'
  const name = isPng ? file.name : file.name.replace(/(\.\w+)?$/, '.jpg')
  return new File([await canvas.convertToBlob({ type, quality: 0.9 })], name, { type })
}
