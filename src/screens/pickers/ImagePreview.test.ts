import { expect, it, vi } from 'vitest'
import { fakeApp } from '../../testing/fakeApp'
import { ImagePreview } from './ImagePreview'

const choosePictures = vi.fn(async () => ['a.png'])
const album = { camera: { choosePictures } }

it('uploads any picture as image.jpg, and returns its stored path', async () => {
  const { open, sent, seen } = fakeApp({ device: album, answer: () => ({ fileurl: '/new.jpg' }) })
  const fetched = vi.spyOn(globalThis, 'fetch')
  const screen = await open(ImagePreview, { fileurl: '/old.jpg' })
  await screen.open()
  await screen.upload()
  await screen.submit()

  expect(choosePictures).toHaveBeenCalledWith(expect.objectContaining({ width: 800 })) // lists show it without resizing
  const service = { serviceName: 'srv_qvfile_service', interfaceName: 'add' }
  const file = { name: 'image.jpg', type: 'image/jpeg' }
  expect(sent).toMatchObject([{ address: 'http://main/upload', body: { ...service, file } }])
  expect(fetched.mock.calls[0]![1]!.headers).toEqual(service)
  expect(seen).toEqual(['Image uploaded successfully', ['closed', { fileurl: '/new.jpg' }]])
})

it('neither shows nor returns a picture that was chosen but not uploaded', async () => {
  const { open, sent, seen } = fakeApp({ device: album })
  const screen = await open(ImagePreview, { fileurl: '/old.jpg' })
  await screen.open()
  expect(screen.picture).toContain('/old.jpg')
  await screen.submit()
  expect([sent, seen]).toEqual([[], [['closed', { fileurl: '/old.jpg' }]]])
})
