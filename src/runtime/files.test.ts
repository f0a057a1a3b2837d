import { expect, it } from 'vitest'
import { fakeApp, hold } from '../testing/fakeApp'
import { addImage } from './files'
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

it('shows a picture whose upload was cancelled if the server has stored it anyway', async () => {
  const { app, open, held, toasts } = fakeApp({
    answer: { upload: hold },
    device: { camera: { choosePictures: async () => ['a.jpg'] } },
    replies: { choose: [0] },
  })
  const field = (await open(form)).field('photos')
  field.addFiles([{ fileurl: 'first.jpg', file_no: 'F1' }])
  app.stage.whileLoading = async (work, _, { onDismiss } = {}) => (onDismiss!(), work)
  await addImage(field)
  expect([toasts, field.files.length]).toEqual([['已取消上传'], 1])
  await held[0]!.release({ fileurl: 'late.jpg', file_no: 'F1' })
  expect(field.files.map(({ fileurl }) => fileurl)).toEqual(['first.jpg', 'late.jpg'])
})
