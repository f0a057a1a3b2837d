// Measures how fast the app is in the most demanding cases. Each result is printed beside its goal; a missed goal fails
// the run.
import type { Page } from '@playwright/test'
import { expect, test, type App } from './fixtures'
import { costOfStart } from './startCost'
import { longestTask, median, scrollOn, stopwatch, tapToSight } from './measures'
import { bills, billService, repairs, repairService, serveTable } from './tables'

function report(what: string, figure: number, unit: string, goal: number) {
  const rounded = Number(figure.toFixed(figure < 10 ? 2 : 0))
  console.log(
    `${what.padEnd(58)} ${`${rounded} ${unit}`.padEnd(12)} goal ${goal}${rounded > goal ? '  MISSED' : ''}`,
  )
  expect.soft(rounded, what).toBeLessThanOrEqual(goal)
}

test('a generated list opens as fast as a hand-written one', async ({ app, page }) => {
  const latency = 50
  await serveTable(page, repairService, repairs(10), latency)
  await serveTable(page, billService, bills(10), latency)
  await app.signIn('T1001')
  const network = await page.context().newCDPSession(page)
  await network.send('Network.enable')
  const conditions = { offline: false, latency, downloadThroughput: -1, uploadThroughput: -1 }
  await network.send('Network.emulateNetworkConditions', conditions)

  /** Restarts the app, then times the first opening of a screen, which loads code, and the median of three more. */
  async function openings(screen: string, tap: () => Promise<void>, approach?: () => Promise<void>) {
    await app.start()
    await page.waitForLoadState('networkidle')
    await approach?.()
    const times = []
    for (let opening = 0; opening < 4; opening++) {
      await page.waitForTimeout(300)
      times.push(await tapToSight(page, tap, `[data-screen=${screen}] .block`))
      await app.leave(screen)
    }
    return { cold: times[0]!, warm: median(times.slice(1)) }
  }

  const ratios = { cold: [] as number[], warm: [] as number[] }
  for (let start = 0; start < 5; start++) {
    const generated = await openings('repairApplyList', () => app.open('在线报修'))
    const written = await openings(
      'WalletDetailListPage',
      () => app.tap('WalletDetailListPage'),
      () => app.open('我的钱包'),
    )
    ratios.cold.push(generated.cold / written.cold)
    ratios.warm.push(generated.warm / written.warm)
  }
  report('opening a generated list / a hand-written one, first time', median(ratios.cold), 'times', 1.1)
  report('opening a generated list / a hand-written one, later', median(ratios.warm), 'times', 1.1)
})

async function openLongList(app: App, page: Page) {
  const table = await serveTable(page, repairService, repairs(1000))
  await app.signIn('T1001')
  await app.open('在线报修')
  await page.locator('article').first().waitFor()
  await page.waitForTimeout(500)
  return { table, content: page.locator('[data-screen=repairApplyList] ion-content') }
}

test('a list of 1,000 rows stays fast as it grows and when the user returns', async ({ app, page }) => {
  const { table, content } = await openLongList(app, page)
  const work = await stopwatch(page)
  const costs = []
  for (let rows = 0; rows < 1000;) {
    rows = await scrollOn(content)
    costs.push(await work())
  }
  // The median of five pages at the start and at the end, because garbage collection may slow down a single one.
  report(
    'appending page 100 / page 3 of a long list',
    median(costs.slice(-5)) / median(costs.slice(1, 6)),
    'times',
    1.5,
  )

  await page.locator('article').nth(994).click()
  await app.isOn('repairApplyDetail')
  await page.waitForTimeout(500)
  table.rows[994]!.fault_desc = '已经修好'
  table.answers.length = 0
  await work()
  await app.goBack()
  await page.waitForTimeout(1500) // a locator would search 1,000 rows on the thread that is being timed
  const wayBack = await work()
  await expect(page.locator('article').nth(994)).toContainText('已经修好')
  const sum = (key: 'rows' | 'bytes') => table.answers.reduce((total, answer) => total + answer[key], 0)
  report(
    `return to a list of 1,000 rows: read again (${Math.ceil(sum('bytes') / 1024)} KB)`,
    sum('rows') / 10,
    'pages',
    1,
  )
  report('return to a list of 1,000 rows: CPU time', wayBack, 'ms', 300)
})

test('a list scrolls without long tasks on a slow phone', async ({ app, page }) => {
  const { content } = await openLongList(app, page)
  await scrollOn(content) // Playwright injects its own script at the first call, which is a long task
  const longest = await longestTask(page, 4, async () => {
    while ((await scrollOn(content)) < 1000);
  })
  report('longest task while scrolling 1,000 rows, CPU 4 x slower', longest, 'ms', 50)
})

test('a returning user loads little code at the start', async ({ app, page }) => {
  await app.signIn('T1001')
  await page.waitForLoadState('networkidle')

  const { kilobytes, rounds } = await costOfStart(page)
  report('start for a signed-in user, until the menu: code', kilobytes, 'KB', 175)
  report('start for a signed-in user, until the menu: rounds', rounds, 'rounds', 3)
})

test('a list opens and scrolls fast even if the server sends 1,000 rows at once', async ({ app, page }) => {
  const json = { state: 'SUCCESS', data: repairs(1000), page: { pageNo: 1, total: 1000 } }
  await page.route(new RegExp(repairService), (route) => route.fulfill({ json }))
  await app.signIn('T1001')
  const work = await stopwatch(page)
  await app.open('在线报修')
  await expect(page.locator('article')).toHaveCount(1000)
  report('1,000 rows in one answer: opening', await work(), 'ms', 2000)

  const frames = 60
  await page
    .locator('[data-screen=repairApplyList] ion-content')
    .evaluate(async (content: HTMLIonContentElement, count) => {
      const scroller = await content.getScrollElement()
      for (let frame = 0; frame < count; frame++) {
        scroller.scrollTop += 300
        await new Promise(requestAnimationFrame)
      }
    }, frames)
  report('1,000 rows in one answer: a frame of scrolling', (await work()) / frames, 'ms', 12) // a frame has 16 ms
})
