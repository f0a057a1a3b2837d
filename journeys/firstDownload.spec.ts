import { gzipSync } from 'node:zlib'
import type { Route } from '@playwright/test'
import { expect, test } from './fixtures'
import { costOfStart } from './startCost'

/** Chunks that are big, or grow with the number of screens. */
const later = /\/(registry|PictureSlider|GeneratedScreen)-[^/]*\.js$/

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

test('a returning user has a fresh menu after 175 KB in three rounds of code', async ({ app, page }) => {
  await app.signIn()
  const { kilobytes, rounds, files } = await costOfStart(page)
  console.log(`start: ${Math.round(kilobytes)} KB in ${rounds} rounds, ${files.length} files`)
  expect(kilobytes).toBeLessThan(175)
  expect(rounds).toBeLessThanOrEqual(3)
  expect(files.filter((file) => later.test(file))).toEqual([])
})

test("the registry, the slider and the runtime's view load after the menu, without a tap", async ({
  app,
  page,
}) => {
  const loaded = new Set<string>()
  page.on('request', (request) => later.test(request.url()) && loaded.add(later.exec(request.url())![1]!))
  const menu = new Promise<Route>((hold) => void page.route(/userMenuService_select/, hold))
  await app.signIn()
  const held = await menu
  await page.locator('[data-action=onNoteDetail]').first().waitFor()
  await page.evaluate(() => new Promise((idle) => requestIdleCallback(idle)))
  expect([...loaded]).toEqual([])

  await held.continue()
  await expect.poll(() => [...loaded].sort()).toEqual(['GeneratedScreen', 'PictureSlider', 'registry'])
})
