import { expect, test, type App } from './fixtures'
import { covered, turn, turned } from './turned'

const withKeyboard = { width: 740, height: 160 }

test('on a turned phone, the camera, the navigation bar and the keyboard cover nothing', async ({
  app,
  page,
}) => {
  await app.signIn()
  await turn(page)

  await app.tap('LifeHomePage')
  await isBetweenTheBars(app, '[data-action=menushow]')
  await app.openScreen('repairApplyList')
  await isBetweenTheBars(app, 'article')

  await app.openScreen('ModifyPayPassPage')
  await expect(page.getByText('忘记密码')).toBeInViewport({ ratio: 0.9 })
  await app.openScreen('ApprovalPage', { important_check_sign: true })
  await app.fill({ proc_result: '通过' })
  await app.tap('publicCall')
  await expect(app.control('postImg')).toBeInViewport({ ratio: 1 })
  await app.goBack()
  await expect(app.control('postImg')).toHaveCount(0) // until then, the closing pad may take the focus

  await app.openScreen('BindSignkeyPage')
  const code = page.getByPlaceholder('请输入验证码')
  await code.click()
  await page.setViewportSize(withKeyboard)
  await page.keyboard.type('1')
  await expect(code).toBeInViewport({ ratio: 0.8 })
  await expect(app.control('subind')).toBeInViewport({ ratio: 1 })
})

test('a choice, a payment password and a search for people that began upright can go on when the phone is turned', async ({
  app,
  page,
}) => {
  const upright = page.viewportSize()!
  await app.signIn('S2002')
  await app.scan('tno=03&c=M3001&m=5')
  await app.tap('clickPayType')
  const password = page.getByLabel('支付密码')
  await expect(password).toBeFocused()
  await turn(page)
  await page.setViewportSize(withKeyboard)
  await page.keyboard.type('1')
  await expect(password).toBeInViewport({ ratio: 0.6 })
  await app.tap('closeself')

  await page.setViewportSize(upright)
  await app.openScreen('FinderListPage')
  await app.tap('onItemSelect')
  await expect(app.control('removeItem')).toBeVisible()
  const search = page.getByPlaceholder('请输入').filter({ visible: true }).last()
  await search.click()
  await page.setViewportSize(withKeyboard)
  await expect(search).toBeInViewport({ ratio: 0.8 })

  await page.setViewportSize(upright)
  await app.openScreen('repairApplyAdd')
  await app.tap('pickChoice')
  await expect(page.getByRole('radio').first()).toBeVisible()
  await turn(page)
  await page.waitForTimeout(300) // Ionic measures the sheet a moment after the turn
  await isBetweenTheBars(app, '[data-action=cancelChoice]')
})

test('when the phone is turned back, menus stay in sight, short lists go on loading, and long remarks can be unfolded', async ({
  app,
  page,
  school,
}) => {
  const upright = page.viewportSize()!
  await app.signIn()
  await page.setViewportSize(turned)
  await app.tap('themeInfoList')
  await app.tap('popOverMenu')
  await expect(app.control('newTheme')).toBeInViewport({ ratio: 1 })
  await page.setViewportSize(upright)
  await expect(app.control('newTheme')).toBeInViewport({ ratio: 1 })
  await app.goBack()

  await page.setViewportSize(turned)
  await app.openScreen('MeetingRoom')
  await app.sees('第一会议室')
  await page.setViewportSize(upright)
  await app.sees('学生活动中心') // on the second page

  await page.setViewportSize(turned)
  const returned = (await school.stored('srv_rear_car_apply')).find((row) => row.proc_state === '待提交')
  await app.openScreen('ProcDetailPage', returned)
  await page.getByRole('tab', { name: '历史记录' }).click()
  await app.sees('请写明需要的车型')
  await expect(app.control('unfold')).toHaveCount(0) // there, two lines are enough
  await page.setViewportSize(upright)
  await app.tap('unfold')
  await expect(app.control('unfold')).toHaveText('收起')
})

async function isBetweenTheBars({ page }: App, selector: string) {
  const part = page.locator(selector).filter({ visible: true }).last()
  await expect(part).toBeVisible()
  const { x, width } = (await part.boundingBox())!
  expect(x, selector).toBeGreaterThanOrEqual(covered.left)
  expect(x + width, selector).toBeLessThanOrEqual(turned.width - covered.right)
}
