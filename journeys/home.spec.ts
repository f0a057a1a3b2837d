import { expect, test } from './fixtures'
import { becomePhone } from './phone'

test('a notice can be confirmed after a failed try, and the badge disappears with the last unread notice', async ({
  app,
  school,
}) => {
  await app.signIn('T1001')
  const badge = app.control('NoticeListPage').getByText('1')
  await app.tap('NoticeListPage')
  await expect(badge).toBeVisible()

  await app.page.getByText('关于元旦放假安排的通知').click()
  await app.sees('放假值班表.txt')
  await school.refuse('srv_sys_public_receive_user', '请重新登录')
  await app.tap('receipt')
  await app.sees('签收失败，请重试或者联系管理员!')
  await app.tap('receipt')
  await app.sees('签收成功')
  await expect(app.control('receipt')).toHaveCount(0)
  await app.leave('NoticeDetailPage')

  for (const title of ['宿舍区停水通知', '关于开展校园消防安全检查']) {
    await app.page.getByText(title).click()
    await app.isOn('NoticeDetailPage')
    await app.leave('NoticeDetailPage')
  }
  await expect(app.control('onPushDetail')).toHaveCount(0)
  await expect(badge).toHaveCount(0)
  await app.tap('已读')
  await app.sees('关于元旦放假安排的通知')
})

test('in a browser without tabs, such as that of a chat app, an attachment replaces the app until the user goes back', async ({
  app,
  page,
}) => {
  await page.addInitScript(() => (window.open = () => null))
  await app.signIn('T1001')
  await app.tap('NoticeListPage')
  await page.getByText('关于元旦放假安排的通知').click()
  await app.tap('downloadF')
  await expect(page).toHaveURL(/\/notices\/register\.txt$/)
  await page.goBack()
  await app.isOn('TabsPage')
})

test('the app opens with cached content while the school is offline, and pulling down refreshes it later', async ({
  app,
  school,
}) => {
  await app.signIn('T1001')
  await app.sees('图书馆延长开放时间')
  const toDo = app.page.getByRole('button', { name: /我的待办/ })
  await expect(toDo).toContainText(/\d/)
  await app.tap('NoticeListPage')
  await app.sees('宿舍区停水通知')

  await school.behave({ closed: true })
  await app.start()
  await app.sees('图书馆延长开放时间', '教务处')
  await expect(toDo).toHaveText('我的待办')
  await app.tap('NoticeListPage')
  await app.page.getByText('宿舍区停水通知').click()
  await app.sees('请提前储水')
  await app.tap('back')
  expect(await app.page.locator('.toast').count()).toBe(0) // without waiting, because a toast disappears by itself

  await school.behave({ closed: false })
  await app.tap('IndexPage')
  await app.pull()
  await expect(toDo).toContainText(/\d/)
})

test('the user can reload a menu that failed to load at the first login', async ({ app, school }) => {
  await school.silence('userMenuService_select')
  await app.signIn('T1001')
  await app.page.getByText('数据加载失败').click()
  await expect(app.control('menuAllPush')).toBeVisible()
})

test('every menu entry opens its screen', async ({ app }) => {
  await app.signIn('T1001')
  await app.open('更多')
  const entries = app.page.locator('[data-screen=MoreTabList] [data-action=menuAllPush]')
  await entries.first().waitFor()
  const answer = app.page.evaluate(() => localStorage.index_menu_morelist)
  const rows = JSON.parse(await answer) as { app_name: string; app_url: string }[]
  expect(rows.length).toBe(await entries.count())
  test.setTimeout(60_000 + rows.length * 10_000)
  for (const { app_name, app_url } of rows) {
    await entries.filter({ hasText: new RegExp(`^\\s*${app_name}\\s*$`) }).click()
    await app.isOn(app_url)
    // The back button first closes an overlay, such as a loading indicator, and only then the screen.
    await expect(async () => {
      await app.goBack()
      await app.hasLeft(app_url)
    }).toPass()
  }
})

test('the scanner acts on campus codes, and its test screen shows any text', async ({ app, page }) => {
  await app.signIn('S2001')
  await app.scan('tno=30&u=2002')
  await app.sees('您没有权限操作当前二维码!')
  await app.scan('tno=20&c=60002001')
  await app.isOn('IcBindingPage')
  await app.leave('IcBindingPage')

  await app.openScreen('RichScanPage')
  await app.showCode('abc')
  for (const text of ['结果：abc', '扫一扫结果:abc']) {
    await app.sees(text)
    await page.getByRole('button', { name: 'OK' }).click()
  }
})

test('the gate code changes every minute, and a restart never repeats an old one', async ({ app, page }) => {
  const number = () => page.evaluate(() => Number(localStorage.acs_number_seq))
  await page.clock.install()
  await app.signIn('S2001')
  await expect.poll(number).toBe(100) // the last number that the gates have seen
  await app.tap('AcsQrcodePage')
  await app.sees('扫一扫，打卡闸机', '软件技术1班', /1号宿舍楼/)
  await expect.poll(number).toBe(101)
  await page.clock.runFor(62_000)
  await expect.poll(number).toBe(102)

  await app.start()
  await app.tap('AcsQrcodePage')
  await expect.poll(number).toBe(103)
  await app.tap('back')
  await page.clock.runFor(120_000)
  expect(await number()).toBe(103)
})

test('a new profile picture replaces the old one on other screens too', async ({ app, page, school }) => {
  await app.signIn('S2002')
  await app.tap('PersonPage')
  await app.tap('personDetail')
  await app.sees('s2002@campus.example')
  await app.addPictures('public/assets/img/icon-logo.png')
  await app.sees('修改成功')
  const { data } = await school.hears('commonUpdate?service=userService')
  const { photo_url } = (data as { photo_url: string }[])[0]!
  await app.leave('PersonDetailPage')
  const isNew = new RegExp(photo_url.split('/').at(-1)!)
  await expect(page.locator('[data-screen=PersonPage] header img')).toHaveAttribute('src', isNew)
  await app.tap('LifeHomePage')
  await app.tap('MyLifePage')
  await app.sees('李娜')
  await expect(page.locator('[data-screen=MyLifePage] .photo img')).toHaveAttribute('src', isNew)
})

test.describe('with screen animations', () => {
  test.use({ contextOptions: { reducedMotion: 'no-preference' } })

  test('after a cancelled swipe back, the gate code and the screen below stay up to date', async ({
    app,
    page,
    school,
  }) => {
    const counts = async () => (await school.requests('service=srv_to_be_done_t_select')).length
    const kept = await becomePhone(page, {})
    const number = () => Number(kept.get('acs_number_seq'))
    await page.clock.install()
    await app.signIn('T1001')
    await expect(page.getByRole('button', { name: /我的待办/ })).toContainText(/\d/)
    await app.tap('AcsQrcodePage')
    await expect(page.locator('[data-screen=TabsPage]')).toBeHidden() // when the animation has ended
    const [before, code] = [await counts(), number()]
    await app.swipeBack({ isCancelled: true })
    await expect.poll(counts).toBe(before + 1)
    await page.clock.runFor(62_000)
    await expect.poll(number).toBe(code + 1)
    await app.swipeBack()
    await app.hasLeft('AcsQrcodePage')
    await expect.poll(counts).toBe(before + 2)
  })
})

test('in a browser, which itself goes back, a swipe closes only one screen', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.open('在线报修')
  await app.tap('add')
  await app.isOn('repairApplyAdd')
  await app.swipeBack()
  await page.waitForTimeout(1000) // the browser may go back a moment later
  await expect(page.locator('[data-screen=repairApplyList]')).toHaveCount(1)
})

test('a long press marks a word of a notice, but none in a list', async ({ app, page }) => {
  // Chromium only takes a touch for a long press if a mouse stands in for the finger.
  const finger = await page.context().newCDPSession(page)
  const standIn = (enabled: boolean) =>
    finger.send('Emulation.setEmitTouchEventsForMouse', { enabled, configuration: 'mobile' })
  const press = async (text: string) => {
    const { x, y } = (await page.getByText(text).filter({ visible: true }).last().boundingBox())!
    const marked = page.evaluate(
      () => new Promise((tell) => addEventListener('contextmenu', () => tell(`${getSelection()}`))),
    )
    await standIn(true)
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      const touch = { type, x: x + 9, y: y + 9, button: 'left', clickCount: 1 } as const
      finger.send('Input.dispatchMouseEvent', touch).catch(() => {}) // there may be no response
      await marked
    }
    await standIn(false)
    return marked
  }
  await app.signIn('T1001')
  await app.tap('NoticeListPage')
  const title = '关于元旦放假安排的通知'
  await app.sees(title)
  expect(await press(title)).toBe('')
  await app.page.getByText(title).click()
  await app.sees('元旦放假三天')
  await app.control('back').locator('button').focus() // the long press takes the focus away
  expect(await press('元旦放假三天')).toBe('元旦')
  await page.waitForTimeout(100)
  expect(await page.evaluate(() => `${getSelection()}`)).toBe('元旦')
})
