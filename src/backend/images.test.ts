import { expect, it } from 'vitest'
import { fakeApp } from '../testing/fakeApp'

it.each([
  ['a cached picture is shown from the phone', () => Promise.resolve(), /^shown:img\/\w{32}$/],
  [
    'a picture that cannot be cached is shown from the server',
    () => Promise.reject(new Error()),
    /^http:.*face\.png$/,
  ],
])('on Android %s', async (_, download, address) => {
  const files = {
    folder: (name: string) => `${name}/`,
    pictureAddress: (path: string) => `shown:${path}`,
    download,
  }
  const { app } = fakeApp({ device: { platform: 'android', files } })
  expect(await app.images.keptPicture('/face.png')).toMatch(address)
})
