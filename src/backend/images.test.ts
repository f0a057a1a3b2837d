import { expect, it } from 'vitest'
import { fakeApp } from '../testing/fakeApp'

it.each([
  ['is kept', () => Promise.resolve(), /^shown:img\/\w{32}$/],
  ['can not be kept', () => Promise.reject(new Error()), /^http:.*face\.png$/],
])('on Android a picture that %s comes from %s', async (_, download, address) => {
  const files = {
    folder: (name: string) => `${name}/`,
    pictureAddress: (path: string) => `shown:${path}`,
    download,
  }
  const { app } = fakeApp({ device: { platform: 'android', files } })
  expect(await app.images.keptPicture('/face.png')).toMatch(address)
})
