import { gzipSync } from 'node:zlib'
import { expect, test } from './fixtures'

test('what the login screen needs stays below 150 KB, however many screens there are', async ({
  app,
  page,
}) => {
  const sizes: Promise<number>[] = []
  page.on('response', (response) => {
    const isCode = ['script', 'stylesheet'].includes(response.request().resourceType())
    if (isCode) sizes.push(response.body().then((body) => gzipSync(body).length))
  })
  await app.start()
  await app.isOn('LoginPage')
  await page.waitForLoadState('networkidle')
  const total = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
  expect(total / 1024).toBeLessThan(150)
  expect(total).toBeGreaterThan(0)
  console.log(`first download: ${Math.round(total / 1024)} KB`)
})
