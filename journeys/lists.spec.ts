import type { Locator, Page } from '@playwright/test'
import { expect, test, type App } from './fixtures'
import { bills, billService, repairs, repairService, serveTable } from './tables'

async function scrollTo(count: number, rows: Locator) {
  await expect(async () => {
    await rows.last().evaluate((row) => row.scrollIntoView())
    await expect(rows).toHaveCount(count, { timeout: 300 })
  }).toPass()
}

/** Opens a list of 70 repair requests as `T1001`, and scrolls to its end. */
async function openLongList(app: App, page: Page) {
  const table = await serveTable(page, repairService, repairs(70))
  await app.signIn('T1001')
  await app.open('在线报修')
  const rows = page.locator('article')
  await scrollTo(70, rows)
  return { table, rows }
}

test('all comments on a post appear as the user scrolls', async ({ app, page }) => {
  const comments = Array.from({ length: 120 }, (_, id) => ({ id, theme_type: 'comment', theme_content: id }))
  await page.route(/theme_info_list_select/, (route) => route.fulfill({ json: { data: comments } }))
  await app.signIn()
  await app.openScreen('CircleDetail', { id: 1 })
  await scrollTo(120, page.locator('[data-screen=CircleDetail] article:has([data-action=addrevertall])'))
})

test('a list keeps its scroll position when the user comes back from a record', async ({ app, page }) => {
  await app.signIn('T1002')
  await app.open('会议室预定')
  const rows = page.locator('article')
  await scrollTo(23, rows)
  await rows.nth(17).click()
  await app.isOn('meetingroomApplyDetail')
  await app.leave('meetingroomApplyDetail')
  await expect(rows).toHaveCount(23)
  await expect(rows.nth(17)).toBeInViewport()
})

test('quick taps on several rows of a list all take effect', async ({ app, page, school }) => {
  await app.signIn('M3001')
  await app.openScreen('orderInfoBasicList')
  const refunds = page.locator('[data-action=upOutOrItem]')
  await expect(refunds).toHaveCount(2)
  for (const left of [1, 0]) {
    await refunds.first().click()
    await expect(refunds).toHaveCount(left)
  }
  const orders = await school.stored('srv_rear_order_info_basic')
  expect(orders.filter(({ back_status }) => back_status === '待退单')).toHaveLength(3) // one was requested before
})

test('a tap hits no row at the moment when the rows move up', async ({ app, page }) => {
  const table = await serveTable(page, repairService, repairs(9))
  await app.signIn('T1001')
  await app.open('在线报修')
  await app.cards('第1间').waitFor()
  const hit = app.cards('第1间').evaluate(
    (row) =>
      new Promise((tell) => {
        const look = () => row.isConnected || tell(document.elementFromPoint(200, 400)?.closest('article'))
        new MutationObserver(look).observe(document.body, { childList: true, subtree: true })
      }),
  )
  table.rows = table.rows.slice(1)
  await app.pull()
  expect(await hit).toBeNull()
  await app.cards('第3间').click()
  await app.isOn('repairApplyDetail')
})

test('a tap anywhere on an order opens it, even before its dishes have loaded', async ({ app, page }) => {
  await app.signIn('T1001')
  await page.route(/srv_rear_order_info_details_select/, () => {}) // no response
  await app.openScreen('myOrderList')
  await app.cards().first().getByText('加载中').click()
  await app.isOn('myOrderDetail')
})

for (const [late, user, list, text, response, button, arrived, mayMove] of [
  [
    'its empty values arrive',
    'S2001',
    'repairApplyList',
    '水龙头关不紧',
    /repair_apply_select/,
    'procInfoLink',
    '无',
    0,
  ],
  // "加载中" is a little higher than "没有数据".
  [
    'the list below is empty',
    'T1002',
    'carApplyPelmoList',
    '走访实习基地',
    /car_send_select/,
    'approveLink',
    '没有数据',
    22,
  ],
] as const)
  test(`the buttons of an opened record stay under the finger when ${late}`, async ({ app }) => {
    await app.signIn(user)
    await app.openScreen(list)
    const card = app.cards(text)
    await card.waitFor()
    const held = app.hold(response)
    await card.click()
    const request = await held
    await expect(app.control(button)).toBeEnabled()
    const { y } = (await app.control(button).boundingBox())!
    await request.continue()
    await app.sees(arrived)
    const moved = (await app.control(button).boundingBox())!.y - y
    expect(Math.abs(moved)).toBeLessThanOrEqual(mayMove)
  })

test('a long list shows an error if it could not be refreshed, and a tap refreshes it', async ({
  app,
  page,
}) => {
  const { table, rows } = await openLongList(app, page)
  await rows.nth(54).click()
  await app.isOn('repairApplyDetail')
  table.isDown = true
  await app.leave('repairApplyDetail')
  await expect(page.getByText('数据加载失败')).toBeInViewport()
  await expect(rows.nth(54)).toBeInViewport()

  table.isDown = false
  table.rows[54]!.fault_desc = '已经修好'
  await app.tap('retry')
  await expect(rows.nth(54)).toContainText('已经修好')
  await expect(rows).toHaveCount(70)
  await expect(page.getByText('数据加载失败')).toHaveCount(0)
})

test('a long list is up to date after a record was opened with the keyboard', async ({ app, page }) => {
  const { table, rows } = await openLongList(app, page)
  await rows.nth(54).focus()
  await page.keyboard.press('Enter')
  await app.isOn('repairApplyDetail')
  table.rows[54]!.fault_desc = '已经修好'
  await app.leave('repairApplyDetail')
  await expect(rows.nth(54)).toContainText('已经修好')
})

test('bills without ids are all shown, and pulling down refreshes them', async ({ app, page }) => {
  const table = await serveTable(page, billService, bills(25))
  await app.signIn('T1001')
  await app.open('我的钱包')
  await app.tap('WalletDetailListPage')
  const rows = page.locator('[data-screen=WalletDetailListPage] [data-action=onPushDetail]')
  await scrollTo(25, rows)
  await rows.first().evaluate((row) => row.scrollIntoView({ block: 'end' }))
  table.rows = [{ trade_type: '充值' }]
  await app.pull()
  await expect(rows).toHaveText([/充值/])
  await expect(page.locator('ion-refresher.refresher-active')).toHaveCount(0)
})

test('the meeting rooms keep their scroll position when the user comes back', async ({ app, page }) => {
  const rooms = Array.from({ length: 25 }, (_, place) => ({
    room_id: `R${place}`,
    room_name: `${place}室`,
    use_date: '2030-05-10',
  }))
  const table = await serveTable(page, 'srv_oa_meeting_meeting_room_use_select', rooms)
  await app.signIn('T1001')
  await app.open('会议室预定')
  await app.tap('add')
  const rows = page.locator('[data-screen=MeetingRoom] [data-row]')
  await scrollTo(25, rows)
  await rows.last().locator('[data-action=openPage]').click()
  await app.isOn('MeetingRoomDetails')
  table.rows[24]!.room_name = '新名'
  await app.leave('MeetingRoomDetails')
  await expect(rows.last()).toContainText('新名')
  await expect(rows).toHaveCount(25)
  await expect(rows.last()).toBeInViewport()
})

const recoveries: [way: string, isReadLost: boolean, act: (app: App) => Promise<unknown>][] = [
  ['the user pulls', false, (app) => app.pull()],
  ['the user repeats a failed read', true, (app) => app.tap('retry')],
  ['the phone is online again', false, ({ page }) => page.evaluate(() => dispatchEvent(new Event('online')))],
]
for (const [way, isReadLost, act] of recoveries) {
  test(`pictures that failed to load appear when ${way}`, async ({ app, page, school }) => {
    await page.route(/\/download/, (route) => route.abort())
    await app.signIn()
    await app.openScreen('goodsInfoNottopList')
    const picture = app.cards().first().locator('img').first()
    await expect(picture).toHaveAttribute('src', /assets/)
    if (isReadLost) {
      await school.silence('srv_rear_mall_goods_info_select')
      await app.pull()
      await app.control('retry').waitFor()
    }
    await page.unroute(/\/download/)
    await act(app)
    await expect(picture).toHaveAttribute('src', /download/)
  })
}

test('pictures that failed to load are not requested again before the user scrolls to them', async ({
  app,
  page,
}) => {
  await page.route(/\/download/, (route) => route.abort())
  await app.signIn()
  await app.openScreen('goodsInfoNottopList')
  const [first, last] = [0, 9].map((place) => app.cards().nth(place).locator('img').first())
  for (const picture of [last!, first!]) {
    await picture.scrollIntoViewIfNeeded()
    await expect(picture).toHaveAttribute('src', /assets/)
  }
  await page.unroute(/\/download/)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(first!).toHaveAttribute('src', /download/)
  await expect(last!).toHaveAttribute('src', /assets/)
  await last!.scrollIntoViewIfNeeded()
  await expect(last!).toHaveAttribute('src', /download/)
})

test('bulletins stop loading after an empty page, and an empty list shows no end-of-list row', async ({
  app,
  page,
}) => {
  const asked: number[] = []
  await page.route(/srv_oa_pubinfo_bulletin_select/, (route) => {
    const {
      condition,
      page: { pageNo },
    } = route.request().postDataJSON()
    const all =
      condition[0].value === '公告'
        ? [1, 2, 3, 4, 5].map((id) => ({ id, title: `第${id}号`, create_time: '2019-05-10 08:30:00' }))
        : []
    if (all.length) asked.push(pageNo)
    return route.fulfill({
      json: { data: all.slice(pageNo * 3 - 3, pageNo * 3), page: { pageNo, total: all.length } },
    })
  })
  await app.signIn('T1001')
  const end = page.getByText(/没有更多/)
  await app.sees('第3号')
  await expect(async () => {
    await page
      .locator('[data-screen=IndexPage] ion-content')
      .evaluate((content: HTMLIonContentElement) => content.scrollToBottom(100))
    await expect(end).toBeVisible({ timeout: 300 })
  }).toPass()
  expect(asked).toEqual([1, 2, 3])
  await page.getByRole('tab', { name: '新闻' }).click()
  await expect(end).toHaveCount(0)
})

test('Enter applies a filter, every tab shows it above the list, and a tap removes it', async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.open('在线报修')
  const cards = page.locator('article')
  await expect(cards).toHaveCount(5)
  await app.tap('filter')
  await app.fill({ repair_type: '通信网络报修', user_disp: '王' })
  // In Safari, the Enter that confirms a Chinese word looks like this. It must not start the search.
  await page.locator('[data-field$=user_disp] input').dispatchEvent('keydown', { key: 'Enter', keyCode: 229 })
  await app.tap('clearField') // the lower one, beside the name
  await page.keyboard.press('Enter')
  await expect(cards).toHaveCount(1)
  await app.tap('mine')
  await app.sees('报修类型: 通信网络报修')
  await app.tap('dropFilter')
  await expect(app.control('dropFilter')).toHaveCount(0)
  await app.tap('all')
  await expect(cards).toHaveCount(5)
})

test('a dialog does not change the scroll position of the list below it', async ({ app, page }) => {
  await app.signIn('M3001')
  await app.openScreen('orderInfoBasicList')
  const card = app.cards('C20240006')
  const button = card.locator('[data-action=zuoOrItem]')
  await expect(app.cards('C20240001')).toContainText('红烧牛肉面') // the dishes load after the orders
  await expect(card).toContainText('豆浆')
  await button.evaluate((it) => it.scrollIntoView())
  const top = () => card.evaluate((it) => it.getBoundingClientRect().top)
  const before = await top()
  // An iPhone focuses the row, not the button in it.
  await card.evaluate((it) => it.focus({ preventScroll: true }))
  await button.dispatchEvent('click', { detail: 1 })
  await app.answer('取消')
  await expect(page.locator('ion-alert')).toHaveCount(0)
  expect(await top()).toBe(before)
})
