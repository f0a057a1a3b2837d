import type { Route } from '@playwright/test'
import { expect, test, type App } from './fixtures'

/** Leaves the app with two presses. The clock stands still, because the second press must come within 2 s. */
async function exit(app: App, press: () => Promise<unknown>) {
  await app.page.clock.setFixedTime(Date.now())
  await Promise.all([app.sees('再按一次退出应用'), press()])
  await press()
  await expect(app.page).toHaveURL('about:blank')
}

test('a user can sign in at a school, and is still signed in after a restart', async ({ app, school }) => {
  await app.signIn('T1001')
  await app.start()
  await app.isOn('IndexPage')
  await app.control('scanCode').waitFor()
  await expect(app.control('back')).toHaveCount(0) // the tabs are the first screen and have no back button

  const account = { user_number: 'T1001', pwd: '123456' }
  expect(await school.hears('/qvsyslogin')).toEqual({ ...account, dev_token: null })
  expect(await school.hears('/qvsyslogin?api')).toEqual({ ...account, dev_token: expect.any(String) })
})

test("if the user changes in one of the browser's tabs, the others follow", async ({ app }) => {
  await app.signIn('M3001')
  await app.openScreen('repairApplyAdd')
  const otherTab = await app.openTab()
  await otherTab.signOut()
  await app.isOn('LoginPage')
  await otherTab.signIn('T1001')
  await app.page.bringToFront() // browsers hardly draw a tab in the background
  await app.tap('PersonPage')
  await app.sees('王老师')
})

test('a page that the back button shows again keeps its form, but starts again if the user has changed', async ({
  app,
  page,
}) => {
  // Firefox keeps a page that the user has left. It gets no events about the storage until it is shown again.
  await page.addInitScript(() => addEventListener('storage', (event) => event.stopImmediatePropagation()))
  const turn = (type: 'pagehide' | 'pageshow') =>
    page.evaluate((type) => void dispatchEvent(new PageTransitionEvent(type, { persisted: true })), type)

  await app.signIn('S2001')
  await app.openScreen('repairApplyAdd')
  await app.fill({ repair_location: '3号楼' })
  await turn('pagehide')
  const otherTab = await app.openTab()
  await turn('pageshow')
  await page.waitForTimeout(500) // a page that starts again would have lost the form by now
  await expect(page.locator('[data-field$=repair_location] input')).toHaveValue('3号楼')

  await turn('pagehide')
  await otherTab.signOut()
  await otherTab.signIn('T1001')
  await page.bringToFront()
  await turn('pageshow')
  await app.tap('PersonPage')
  await app.sees('王老师')
})

test("a form is stored in its user's name, even if another user's login was slow and failed in another tab", async ({
  app,
  school,
}) => {
  await app.signIn('T1001')
  const otherTab = await app.openTab()
  await otherTab.openScreen('LoginPage')
  await otherTab.fill({ name: 'M3001', pwd: '123456' })
  const late: Route[] = []
  await otherTab.page.route(/setssldomiancookie/, (route) => void late.push(route))
  await otherTab.tap('login')
  await otherTab.sees('服务器连接异常,请稍候在试!')

  await app.page.bringToFront()
  await app.fill({ pwd: '123456' })
  await app.tap('login')
  await app.isOn('TabsPage')
  for (const request of late) await request.continue().catch(() => {}) // the other tab may have given it up
  await app.openScreen('repairApplyAdd')
  await app.fill({ repair_type: '通信网络报修', repair_location: '3号楼', contact_phone: '13800000001' })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  const [repair] = (await school.stored('srv_oa_repair_srv_repair_apply')).slice(-1)
  expect(repair).toMatchObject({ repair_location: '3号楼', create_user: 'T1001' })
})

test('the login screen says what is wrong, and a double tap signs in only once', async ({ app, school }) => {
  await app.start()
  await app.tap('login')
  await app.sees('请先确认学校再进行登陆!')

  await app.fill({ sname: school.info.name.slice(0, 2), name: ' T1001 ' })
  await app.tap('login')
  await app.sees('请输入密码')

  await app.fill({ pwd: 'wrong' })
  await app.tap('login')
  await app.sees('密码错误')

  await school.behave({ closed: true })
  await app.tap('login')
  await app.sees('服务器连接异常,请稍候在试!')

  await school.behave({ closed: false })
  await app.fill({ pwd: '123456' })
  const before = (await school.requests('/qvsyslogin')).length
  const request = app.hold(/qvsyslogin/)
  await app.tap('login')
  await app.tap('login') // a second, impatient tap
  await (await request).continue()
  await app.isOn('TabsPage')
  expect(await school.requests('/qvsyslogin')).toHaveLength(before + 1)
})

test('a user who forgot the password can set a new one with a code sent by SMS', async ({ app, school }) => {
  await app.start()
  await app.fill({ sname: school.info.name.slice(0, 2), name: 'S2001' })
  await app.tap('forgetPwd')
  await app.tap('sendCode')
  await app.sees('获取验证码成功!', '(5分钟内有效)')

  await app.fill({ vercode: await school.lastSms(), newpwd: 'new', ensurepwd: 'other' })
  await app.tap('subind')
  await app.sees('两次密码不一致')
  await app.fill({ ensurepwd: 'new' })
  await app.tap('subind')
  await app.sees('密码修改成功,请重新登陆!')

  await app.fill({ pwd: 'new' })
  await app.tap('login')
  await app.isOn('TabsPage')
})

test('after changing the password, the user has to sign in with the new one, in all tabs', async ({
  app,
}) => {
  await app.signIn('T1002')
  const otherTab = await app.openTab()
  await app.page.bringToFront()
  await app.tap('PersonPage')
  await app.tap('ModifyPage')
  await app.fill({ oldpwd: 'wrong', newpwd: 'new', ensurepwd: 'new' })
  await app.tap('changepwd')
  await app.answer('确认')
  await app.sees('旧密码错误')

  await app.fill({ oldpwd: '123456' })
  await app.tap('changepwd')
  await app.answer('确认')
  await app.isOn('LoginPage')
  await otherTab.isOn('LoginPage')
  await app.start()
  await app.fill({ pwd: 'new' })
  const login = app.hold(/qvsyslogin/)
  await app.tap('login')
  await expect(otherTab.page.locator('body')).toHaveAttribute('inert') // nothing can be sent there meanwhile
  await (await login).continue()
  await app.isOn('TabsPage')
  await otherTab.isOn('TabsPage')
})

test('signing out deletes all local data before the next user signs in', async ({ app, school, page }) => {
  await app.signIn('S2001')
  await app.tap('PersonPage')
  await app.sees('张三')
  await app.signOut()
  await school.hears('/qvsysexit')
  expect(await page.evaluate(() => ({ ...localStorage }))).toEqual({})

  await app.signIn('T1001')
  await app.tap('PersonPage')
  await app.sees('王老师')
})

test('a tapped notification opens its screen below an open dialog, and the back button still leaves the app', async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.tap('PersonPage')
  const question = page.getByText('确定退出登录吗？')
  await app.tap('clearStorage')
  await expect(question).toBeVisible()
  await app.goBack()
  await expect(question).toHaveCount(0)
  await app.tap('clearStorage')
  await expect(question).toBeVisible()
  await app.push('tapped', { type: 'news', id: '1' })
  await app.isOn('NoteDetailPage')
  await app.answer('取消')
  await expect(question).toHaveCount(0)
  await app.sees('冬季作息时间表')

  await app.goBack()
  await app.hasLeft('NoteDetailPage')
  await exit(app, () => app.goBack())
})

test("the browser's back button closes a picker, then each screen, and finally leaves the app", async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.open('在线报修')
  await app.tap('add')
  await app.fill({ repair_location: '3号楼' })
  await app.tap('pickChoice')
  await expect(app.control('cancelChoice')).toBeVisible()
  await page.goBack()
  await expect(app.control('cancelChoice')).toHaveCount(0)
  await page.goForward()
  await expect(page.locator('[data-field$=repair_location] input')).toHaveValue('3号楼')

  await page.goBack()
  await app.hasLeft('repairApplyAdd')
  await page.goBack()
  await app.hasLeft('repairApplyList')
  await exit(app, () => page.goBack())
})

test("the browser's back button asks before it leaves the app, even after only one tap in the app", async ({
  app,
  page,
}) => {
  await app.signIn()
  await page.goto('about:blank')
  await app.start()
  await app.tap('scanCode')
  await expect(page.locator('dialog')).toBeVisible()
  await page.goBack()
  await expect(page.locator('dialog')).toHaveCount(0)
  await exit(app, async () => {
    await page.waitForFunction(() => history.state) // the app has added its entry to the history again
    await page.goBack()
  })
})

test('the back button leads to the list, not to the sent form, while the progress screen is opening', async ({
  app,
  page,
}) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await app.signIn()
  await app.open('在线报修')
  await app.tap('add')
  await app.fill({ repair_type: '通信网络报修', repair_location: '3号楼', contact_phone: '13800000001' })
  const entered = await page.evaluateHandle(() => {
    const names: string[] = []
    const note = ({ target }: Event) => {
      names.push((target as HTMLElement).dataset.screen!)
      if (names.length === 1) document.dispatchEvent(new Event('backbutton'))
    }
    document.addEventListener('ionViewWillEnter', note, { capture: true })
    return names
  })
  await app.tap('apply')
  await app.hasLeft('repairApplyAdd')
  await app.hasLeft('ProcDetailPage')
  expect(await entered.jsonValue()).toEqual(['ProcDetailPage', 'repairApplyList'])
})

test("in a browser, a screen or a field whose code can't be loaded says so, and opens after a reload", async ({
  app,
  page,
}) => {
  const overlays = page.waitForResponse(/overlays.*\.js/) // loaded without a tap: a question then opens offline, too
  await app.signIn()
  await overlays
  await page.route(/repairs.*\.js/, (route) => route.abort())
  await app.open('在线报修')
  await app.sees('页面打开失败，请检查网络或刷新页面')
  await page.unroute(/repairs.*\.js/)
  await app.start() // Chromium 111 doesn't load code again after a failure
  await app.open('在线报修')
  await app.isOn('repairApplyList')
  await page.route(/SelectControl.*\.js/, (route) => route.abort())
  await app.tap('add')
  await app.sees('页面打开失败，请检查网络或刷新页面')
})

test('in a browser, going back while the code of a picker is loading gives up the picker and keeps the form', async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.openScreen('repairApplyAdd')
  await app.fill({ fault_desc: '水龙头漏水' })
  const code = app.hold(/RowPicker.*\.js/)
  const pick = page.locator('[data-field$=contact_name] [data-action=pick]')
  await pick.click()
  const held = await code
  await page.locator('ion-loading').waitFor()
  await app.goBack()
  await expect(page.locator('ion-loading')).toHaveCount(0)
  await held.continue()
  await pick.click()
  await app.tap('onCancel')
  await app.hasLeft('AutodlgPage') // it has opened only once
  await expect(page.locator('[data-field$=fault_desc] textarea')).toHaveValue('水龙头漏水')
})

test('in a browser that can load no more code, the scanner still opens, and a payment code says so', async ({
  app,
  page,
}) => {
  const overlays = page.waitForResponse(/overlays.*\.js/) // the last code that loads without a tap
  await app.signIn()
  await overlays
  await page.route(/\/assets\/.*\.js/, (route) => route.abort())
  await app.scan('tno=03&c=M3001&m=5')
  await app.sees('页面打开失败，请检查网络或刷新页面')
})

test('in a browser that has gone offline, a failed list still has its picture', async ({ app, page }) => {
  const picture = page.waitForResponse(/sys_catchhtip/)
  await app.signIn()
  await picture
  await app.open('餐厅')
  await app.leave('merchantList')
  await page.context().setOffline(true)
  await app.open('餐厅')
  const failure = app.control('retry')
  await expect(failure).toContainText('数据加载失败')
  await expect(failure.locator('img')).not.toHaveJSProperty('naturalWidth', 0)
})

test('the app opens offline with cached content, and works as soon as the network is back', async ({
  app,
  school,
  page,
}) => {
  await app.signIn()
  await app.control('menuAllPush').waitFor()
  await school.behave({ closed: true })
  await app.start()
  await app.open('在线报修')
  // Only this screen is checked, because a card on the home tab shows the same text.
  await expect(page.locator('[data-screen=repairApplyList]')).toContainText('数据加载失败')

  await school.behave({ closed: false })
  await app.tap('retry')
  await app.sees('通信网络报修')
  await app.tap('add')
  await app.fill({ repair_type: '通信网络报修', repair_location: '3号楼', contact_phone: '13800000001' })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
})

test('if the session has expired overnight, lists still load, and a refused form is sent at the next tap', async ({
  app,
  school,
  page,
}) => {
  await app.signIn()
  const sleep = async (hours: number) => {
    await page.clock.setSystemTime(Date.now() + hours * 3_600_000)
    await school.endSessions()
  }
  await page.locator('[data-action=menuAllPush]').first().waitFor()
  await sleep(10)
  await app.open('在线报修')
  await app.sees('通信网络报修')

  await app.tap('add')
  await app.fill({ repair_type: '通信网络报修', repair_location: '3号楼', contact_phone: '13800000001' })
  await sleep(20)
  await app.tap('apply')
  await app.sees('您还没有登录或登录已失效')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
})

test("rows and buttons still react after the phone's clock was set back", async ({ app, page }) => {
  await app.signIn()
  await app.open('在线报修')
  await app.sees('通信网络报修')
  await page.clock.setSystemTime(Date.now() - 3_600_000)
  await app.cards('通信网络报修').first().click()
  await app.isOn('repairApplyDetail')
  await app.goBack()
  await app.tap('add')
  await app.isOn('repairApplyAdd')
})

test('a form loads the user data that it needs, even if this failed when the app started', async ({
  app,
  school,
}) => {
  await app.signIn('S2001')
  await app.control('menuAllPush').waitFor()
  for (const service of ['srv_public_person_info_basic_one', 'srv_stu_student_info_basic_one'])
    await school.silence(`${service}_select`)
  await school.silence('srv_user_service_select')
  await app.start()
  await app.control('menuAllPush').waitFor()
  await app.openScreen('dailyStudentLeaveAdd')
  await app.fill({ leave_type: '事假', home_phone: '13800000001', leave_reason: '回家' })
  await app.pickTime('leave_start_date', 'leave_end_date')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect((await school.stored('srv_stu_daily_student_leave')).at(-1)).toMatchObject({
    class_name: '软件技术1班',
  })
})

test("the next user never sees the previous user's data, even if sign-out and sign-in requests are lost", async ({
  app,
  school,
  page,
}) => {
  const noAnswer = '服务器连接异常,请稍候在试!'
  await app.signIn('S2001')
  await app.control('menuAllPush').waitFor()
  await school.silence('qvsysexit')
  await app.signOut()
  await app.push('tapped', { type: 'wallet', opt: 'balance' })
  await page.waitForTimeout(500)
  await app.hasLeft('WalletIndexPage') // no wallet opens while no user is signed in
  for (let server = 0; server < 3; server++) await school.silence('business/setssldomiancookie')
  await app.fill({ sname: school.info.name.slice(0, 2), name: 'T1001', pwd: '123456' })
  await app.tap('login')
  await app.sees(noAnswer)
  await app.tap('login')
  await app.tap('PersonPage')
  await app.sees('王老师')
})

test('while the sign-on server refuses logins, a signed-in user can start the app and resend a refused form', async ({
  app,
  school,
  page,
}) => {
  await app.signIn()
  await app.control('menuAllPush').waitFor()
  const before = (await school.requests('/qvsyslogin?api')).length
  for (let login = 0; login < 2; login++) await school.refuse('qvsyslogin', '系统繁忙')
  await app.start()
  await app.open('在线报修')
  await app.tap('add')
  await app.fill({ repair_type: '通信网络报修', repair_location: '3号楼', contact_phone: '13800000001' })
  await page.clock.setSystemTime(Date.now() + 600_000)
  await school.refuse('srv_oa_repair_srv_repair_apply', '位置不存在')
  await app.tap('apply')
  await app.sees('位置不存在')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await school.requests('/qvsyslogin?api')).toHaveLength(before + 2)
})

test('if the password was changed elsewhere, the app asks for the new one at the first tap, not at the start', async ({
  app,
  school,
  page,
}) => {
  await app.signIn()
  await app.control('menuAllPush').waitFor()
  await school.endSessions()
  for (let login = 0; login < 2; login++) await school.refuse('qvsyslogin', '用户名或密码错误')
  await app.start()
  await expect.poll(() => school.requests('/qvsyslogin?api')).toHaveLength(2)
  await expect(page.locator('ion-alert')).toHaveCount(0)
  await app.open('在线报修')
  await app.sees('用户名或密码错误')
  await app.answer('重新登录')
  await app.tap('login') // the stored password is already filled in
  await app.sees('通信网络报修')
})

test('a form is sent even if the user has to sign in again first', async ({ app, school, page }) => {
  await app.signIn()
  await app.open('在线报修')
  await app.tap('add')
  await app.fill({ repair_type: '通信网络报修', repair_location: '3号楼', contact_phone: '13800000001' })
  await page.clock.setSystemTime(Date.now() + 600_000)
  await school.endSessions()
  await school.refuse('qvsyslogin', '用户名或密码错误')
  await app.tap('apply')
  await app.sees('您还没有登录或登录已失效')
  await app.tap('apply')
  await app.answer('重新登录')
  await app.isOn('LoginPage')
  await app.goBack() // the login screen can't be skipped
  await app.sees('再按一次退出应用')
  await app.tap('login')
  await app.isOn('ProcDetailPage')
})
