import { expect, it } from 'vitest'
import { fakeApp, goBackFromWaits, hold, rows, settled } from '../testing/fakeApp'
import { addImage, openImage, removeImage } from './files'
import { pictures, plainAdd } from './index'

const form = plainAdd({
  title: '',
  service: 'srv_x',
  columns: { photos: pictures('图') },
  fields: ['photos'],
})

it.each([
  ['uploads the pictures that the user has chosen', false, 1],
  ['uploads nothing if the form was closed while the user chose pictures', true, 0],
])('%s', async (_, isOver, uploads) => {
  const { open, sent } = fakeApp({
    device: { camera: { choosePictures: async () => ['a.jpg'] } },
    replies: { choose: [0] },
  })
  const screen = await open(form)
  const end = addImage(screen.field('photos'))
  if (isOver) screen.end()
  await end
  expect(sent.filter(({ address }) => address.includes('/upload'))).toHaveLength(uploads)
})

it.each([
  ['User denied access to photos', ['没有取得图片，请换一张，或允许本应用使用相机和照片']],
  ['User cancelled photos app', []],
])('if the album fails with "%s", the user reads %j', async (reason, said) => {
  const choosePictures = () => Promise.reject(new Error(reason))
  const { open, toasts } = fakeApp({ device: { camera: { choosePictures } }, replies: { choose: [0] } })
  await addImage((await open(form)).field('photos'))
  expect(toasts).toEqual(said)
})

it.each([
  ['was cancelled', true, '已取消上传'],
  ['got no response', false, '上传失败,请稍候再试!'],
])('shows a picture whose upload %s if the server has stored it anyway', async (_, isCancelled, toast) => {
  const [first, late] = ['first.jpg', 'late.jpg'].map((fileurl) => ({ fileurl, file_no: 'F1' }))
  const stored = [first!]
  const { app, open, held, toasts } = fakeApp({
    answer: {
      upload: () => (stored.push(late!), hold),
      srv_qvfile_service_select: () => rows(...stored),
    },
    device: { camera: { choosePictures: async () => ['a.jpg'] } },
    replies: { choose: [0] },
  })
  const field = (await open(form)).field('photos')
  field.value = 'F1'
  if (isCancelled) goBackFromWaits(app.stage)
  void addImage(field)
  await settled()
  expect(field.files).toEqual([first])
  await held[0]!.release(isCancelled ? late : undefined)
  expect([toasts, field.files]).toEqual([[toast], [first, late]])
})

it('no longer shows a removed picture, even if the response to its removal got lost', async () => {
  const stored = [{ fileurl: 'a.jpg', file_no: 'F1' }]
  const { open } = fakeApp({
    answer: { deleteFile: () => void stored.pop(), srv_qvfile_service_select: () => rows(...stored) },
  })
  const field = (await open(form)).field('photos')
  field.value = 'F1'
  await settled()
  await removeImage(field, field.files[0]!)
  await settled()
  expect(field.files).toEqual([])
})

it.each([
  ['opens a file after its download', false, 1],
  ['opens no file above the next screen if the user has left during its download', true, 0],
])('%s', async (_, hasLeft, count) => {
  const opened: string[] = []
  const download = async (): Promise<void> => void (hasLeft && screen.end())
  const files = { download, open: async (address: string) => void opened.push(address) }
  const screen = await fakeApp({ device: { files } }).open(form)
  await openImage(screen.field('photos'), { fileurl: 'a.pdf' })
  expect(opened).toHaveLength(count)
})
