import { expect, test, type App } from './fixtures'

const tapIn = (app: App, text: string, action: string) =>
  app.cards(text).locator(`[data-action=${action}]`).first().click()

async function become(app: App, user: string) {
  await app.signOut()
  await app.signIn(user)
}

async function pay(app: App, amount: string) {
  await app.sees('去支付')
  await app.tap('add')
  await app.sees(`本次交易金额 ￥${amount}`)
  await app.tap('clickPayType')
  await app.fill({ paypwd: '123456' })
  await app.sees('支付成功')
}

test('a new dish is ordered, cooked, picked up and rated, and a second order is refunded', async ({
  app,
}) => {
  test.slow()
  await app.signIn('M3001')
  await app.open('添加菜肴')
  await app.fill({
    dish_name: '油泼面',
    dish_type: '拌面',
    dish_price: '8.8',
    dish_company: '碗',
    packing_charge: '1',
    mixed_coefficient: '0.5',
  })
  await app.tap('apply')
  await app.hasLeft('merchantDishesAdd')
  await app.openScreen('merchantDishesList')
  await app.cards('油泼面').click()
  await app.isOn('merchantDishesUpdate')
  await app.tap('add')
  await app.fill({ flavor_name: '多放蒜' })
  await app.tap('apply')
  await app.hasLeft('merchantDishesFlavorAdd')
  await app.sees('多放蒜')

  await become(app, 'S2002')
  await app.bindPhone()
  await app.open('餐厅')
  await app.page.getByText('一食堂面馆').click()
  await tapIn(app, '油泼面', 'popoverQox')
  await app.tap('addspecial')
  await app.tap('addcart')
  await app.sees('宝贝在购物车等你哦！')
  await app.tap('addCar')
  await app.tap('onItemEdit')
  await app.tap('itemPlus')
  await app.tap('onItemFinish')
  await app.sees('x2碗', '多放蒜', '17.6')
  await app.tap('updateToParent')
  await app.tap('settlement')
  await pay(app, '18.6') // two portions share one box
  await app.leave('payDetailAdd')
  await app.sees('没有数据')
  await app.leave('shoppingCartList')
  await tapIn(app, '番茄鸡蛋面', 'popoverQox')
  await app.tap('buyNow')
  await app.fill({ tableware_method: '堂食' })
  await pay(app, '9')

  await become(app, 'M3001')
  await app.openScreen('merchantDishesTabs')
  await app.sees('C20240004')
  await app.page.getByRole('tab', { name: '订单管理' }).click()
  // Orders from the cart have columns that are null in older orders. Those must still show what was paid.
  await expect(app.cards('C20240006')).toContainText(/豆浆\s*¥2.00.*x2杯/)
  for (const order of ['C20240007', 'C20240008']) {
    await tapIn(app, order, 'zuoOrItem')
    await app.answer('确定')
    await expect(app.cards(order)).toHaveCount(0)
  }
  await app.leave('merchantDishesTabs')
  await app.scan('tno=10&lc=C20240001')
  await app.sees('订单状态:待付款,不能领餐')
  await app.scan('tno=10&lc=C20240007')
  await app.sees('领餐成功!')

  await become(app, 'S2002')
  await app.open('我的餐单')
  await tapIn(app, 'C20240008', 'toPickupCode')
  await expect(app.page.getByRole('img', { name: '二维码' })).toBeVisible()
  await app.leave('OrderGetMealDetail')
  await tapIn(app, 'C20240008', 'upOutOrItem')
  await app.sees('已申请')
  await tapIn(app, 'C20240007', 'toAppraise')
  await app.tap('starfn')
  await app.fill({ starval: '<b>很香</b>' })
  await app.tap('addmevalute')
  await app.sees('请先为店铺评分')
  for (const score of ['star1fn', 'star2fn', 'star3fn']) await app.tap(score)
  await app.tap('addmevalute')
  await app.hasLeft('AppraisePage')
  await expect(app.cards('C20240007')).toContainText('已完成')

  await become(app, 'M3001')
  await app.openScreen('userEvaluatedList')
  await tapIn(app, '<b>很香</b>', 'navToDetailPage')
  await app.fill({ comment: '常来' })
  await app.tap('apply')
  await expect(app.cards('李娜')).toContainText('一食堂面馆 回复 李娜常来')
  await app.openScreen('chargebackInfoBasicList')
  await tapIn(app, 'C20240008', 'okBasicTip')
  await app.answer('确定')
  await expect(app.cards('C20240008').getByText('已退单')).toHaveCount(1)
  await app.openScreen('BusSummaryPage')
  await app.sees('油泼面', '17.6')

  await become(app, 'S2002')
  await app.openScreen('WalletIndexPage')
  await app.sees('￥26.90')
})

test('saving a dish waits for pictures that are still being uploaded', async ({ app, page, school }) => {
  const picture = 'public/assets/img/goods.png'
  await app.signIn('M3001')
  await app.openScreen('merchantDishesList')
  await app.cards('番茄鸡蛋面').click()
  await app.tap('openFile')
  const chooser = page.waitForEvent('filechooser')
  await app.tap('open')
  await (await chooser).setFiles(picture)
  const drawn = app.hold(/\/upload/)
  await app.tap('upload')
  await app.sees('Uploading...')
  const submitted = app.tap('submit')
  await page.waitForTimeout(500) // a screen that doesn't wait would be gone by now
  await (await drawn).continue()
  await submitted
  await app.hasLeft('ImagePreview')

  const added = app.hold(/\/upload/)
  await app.addPictures(picture)
  await app.sees('正在上传')
  const updated = app.tap('updatea')
  await page.waitForTimeout(500)
  await (await added).continue()
  await updated
  const { data } = await school.hears('commonUpdate?service=srv_rear_order_merchant_dishes')
  const stored = {
    dish_pictures: expect.not.stringContaining('drawn'),
    file_url: expect.stringMatching(/^F\d+$/),
  }
  expect(data).toMatchObject([stored])
})

test('the refunds tab shows a new refund, even if the cook left the tab before it had loaded', async ({
  app,
  page,
}) => {
  await app.signIn('M3001')
  await page.route(/assets\/.*\.js/, async (route) => {
    await page.waitForTimeout(300)
    await route.continue()
  })
  await app.open('餐厅商户')
  await page.getByRole('tab', { name: '订单管理' }).click()
  await tapIn(app, 'C20240006', 'upOutOrItem')
  await app.sees('已申请')
  await page.getByRole('tab', { name: '退单管理' }).click()
  await expect(app.cards('C20240006')).toContainText('待退单')
})
