// In a browser, the file chooser replaces the camera and the album.
import { redraw } from '../redraw'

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
    const addresses: string[] = []
    // One after another: a decoded photo takes up to 200 MB, and a phone's browser ends a page that needs too much.
    for (const file of [...chooser.files!].slice(0, limit))
      addresses.push(handOver(await redraw(file, width)))
    return addresses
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
