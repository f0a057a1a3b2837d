import { expect, it } from 'vitest'
import { fakeApp } from '../testing/fakeApp'
import { addImage } from './files'
import { pictures, plainAdd } from './index'

const form = plainAdd({
  title: '',
  service: 'srv_x',
  columns: { photos: pictures('图') },
  fields: ['photos'],
})

it.each([
  ['stays on the form has them uploaded', false, 1],
  ['leaves it meanwhile waits for no upload', true, 0],
])('who has chosen pictures and %s', async (_, isOver, uploads) => {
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
