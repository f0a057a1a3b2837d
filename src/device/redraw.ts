/**
 * Draws a picture anew, without its EXIF data. They can say where it was taken: whoever sees a post could find out where its
 * author lives. The result is not wider than `wanted`, and a JPEG if the app can't show the picture's type, such as WebP.
 * Rejects if the picture can't be read: Chrome reads no HEIC, and most of the others could not see it either.
 */
export async function redraw(file: File, wanted = Infinity): Promise<File> {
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
  picture.close() // frees its memory before the next one is read
  const type = isPng ? file.type : 'image/jpeg'
  const name = isPng ? file.name : file.name.replace(/(\.\w+)?$/, '.jpg')
  return new File([await canvas.convertToBlob({ type, quality: 0.9 })], name, { type })
}
