import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

test('a list of 1,000 rows opens at once and scrolls without stutter', async ({ app, page }) => {
  await page.route('**/select?service=srv_oa_repair_srv_repair_apply_select', async (route) => {
    const response = await route.fetch()
    const { data, ...answer } = await response.json()
    const rows = Array.from({ length: 1000 }, (_, id) => ({ ...data[id % data.length], id }))
    await route.fulfill({ response, json: { ...answer, data: rows, page: { pageNo: 1, total: 1000 } } })
  })
  await app.signIn('T1001')
  const work = await stopwatch(page)

  await app.open('在线报修')
  await expect(page.locator('article')).toHaveCount(1000)
  const opening = await work()

  const frames = 60
  await page
    .locator('ion-content')
    .last()
    .evaluate(async (content, count) => {
      const scroller = await (content as HTMLIonContentElement).getScrollElement()
      for (let frame = 0; frame < count; frame++) {
        scroller.scrollTop += 300
        await new Promise(requestAnimationFrame)
      }
    }, frames)
  const frame = (await work()) / frames
  console.log(`1,000 rows: ${Math.round(opening)} ms to open, ${frame.toFixed(1)} ms for a frame`)
  expect(opening).toBeLessThan(2000)
  expect(frame).toBeLessThan(12) // a screen draws one every 16 ms
})

test('who comes back from a record finds his place in the list', async ({ app, page }) => {
  await app.signIn('T1002')
  await app.open('会议室预定')
  const rows = page.locator('article')
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded()
    await expect(rows).toHaveCount(23, { timeout: 300 })
  }).toPass()
  await rows.nth(17).click()
  await app.isOn('meetingroomApplyDetail')
  await app.leave('meetingroomApplyDetail')
  await expect(rows).toHaveCount(23)
  await expect(rows.nth(17)).toBeInViewport()
})

/** Tells how long the page's thread has worked since the last time, whatever else the machine is doing. */
async function stopwatch(page: Page): Promise<() => Promise<number>> {
  const browser = await page.context().newCDPSession(page)
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' })
  let last = 0
  const read = async () => {
    const { metrics } = await browser.send('Performance.getMetrics')
    const now = metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
    const passed = now - last
    last = now
    return passed
  }
  await read()
  return read
}
