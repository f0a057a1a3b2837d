import { gzipSync } from 'node:zlib'
import type { Page, Request, Route } from '@playwright/test'

export interface StartCost {
  /** Scripts and styles, gzipped. */
  kilobytes: number
  /** The number of sequential loads: from each, the app learns which code it needs next. */
  rounds: number
  files: string[]
}

/**
 * Restarts the app for a signed-in user, and measures the code that it loads until the menu is up to date. The code is
 * held back and released in rounds, so the result doesn't depend on the speed of the machine.
 */
export async function costOfStart(page: Page): Promise<StartCost> {
  const cost: StartCost = { kilobytes: 0, rounds: 0, files: [] }
  const held: Route[] = []
  const code = /\.(js|css)$/
  let isMenuAsked = false
  // While a request to the school is pending, the app waits for its response and not for code. While the page still
  // receives released code, it may ask for more of the same round.
  const pending = new Set<Request>()
  const isToSchool = (request: Request) => request.resourceType() === 'fetch' && request.method() === 'POST'
  const asked = (request: Request) => {
    if (isToSchool(request)) pending.add(request)
    isMenuAsked ||= request.url().includes('userMenuService_select')
  }
  const answered = (request: Request) => pending.delete(request)

  await page.goto('about:blank')
  page.on('request', asked).on('requestfinished', answered).on('requestfailed', answered)
  await page.route(code, (route) => void held.push(route))
  await page.goto('/', { waitUntil: 'commit' })

  while (!isMenuAsked) {
    const known = pending.size ? 0 : held.length
    await page.waitForTimeout(1000) // on a busy machine, the app needs a while before it asks for the menu
    await page.evaluate(() => new Promise((idle) => requestIdleCallback(idle, { timeout: 1000 })))
    if (isMenuAsked || pending.size || !known || held.length > known) continue
    cost.rounds++
    const round = held.splice(0).map(async (route) => ({ route, response: await route.fetch() }))
    for (const { route, response } of await Promise.all(round)) {
      const size = gzipSync(await response.body()).length
      cost.kilobytes += size / 1024
      cost.files.push(new URL(route.request().url()).pathname)
      pending.add(route.request())
      await route.fulfill({ response })
    }
  }
  // The menu appears without any more code.
  await page.locator('[data-action=menuAllPush]').first().waitFor()

  page.off('request', asked).off('requestfinished', answered).off('requestfailed', answered)
  await Promise.all(held.splice(0).map((route) => route.continue()))
  await page.unroute(code)
  return cost
}
