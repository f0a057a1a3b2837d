import { gzipSync } from 'node:zlib'
import type { Response, Route } from '@playwright/test'
import { expect, test } from './fixtures'
import { costOfStart } from './startCost'

/** Chunks that must load after the menu, because they are big or grow with the number of screens. */
const later = /\/(registry|PictureSlider|GeneratedScreen)-[^/]*\.js$/

test('the login screen loads less than 150 KB of code, however many screens the app has', async ({
  app,
  page,
}) => {
  const code: Response[] = []
  page.on('response', (response) => {
    if (['script', 'stylesheet'].includes(response.request().resourceType())) code.push(response)
  })
  await app.start()
  await app.isOn('LoginPage')
  await page.waitForLoadState('networkidle')
  const sizes = code.map(async (response) => gzipSync(await response.body()).length)
  const total = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
  expect(total / 1024).toBeLessThan(150)
  expect(total).toBeGreaterThan(0)
  console.log(`first download: ${Math.round(total / 1024)} KB`)
})

test('a restart loads under 175 KB of code, in at most three rounds of requests', async ({ app, page }) => {
  await app.signIn()
  const { kilobytes, rounds, files } = await costOfStart(page)
  console.log(`start: ${Math.round(kilobytes)} KB in ${rounds} rounds, ${files.length} files`)
  expect(kilobytes).toBeLessThan(175)
  expect(rounds).toBeLessThanOrEqual(3)
  expect(files.filter((file) => later.test(file))).toEqual([])
})

test('the screen registry, picture slider and view of generated screens load in the background after the menu', async ({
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
