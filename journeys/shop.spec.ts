import { expect, test, type App, type Row } from './fixtures'

const pick = (app: App, action: string, text: string) =>
  app.page
    .locator(`[data-action=${action}]`)
    .filter({ visible: true })
    .getByText(text, { exact: true })
    .last()
    .click()

const sum = (app: App) => app.page.locator('[data-field=sumModel]').filter({ visible: true }).last()

test('a cart with goods of two merchants is ordered to a new address and paid from the wallet', async ({
  app,
  school,
}) => {
  await app.signIn()
  await app.bindPhone()

  await app.open('校园商城')
  await pick(app, 'openGoods', '校庆纪念T恤')
  await app.tap('addcart')
  await pick(app, 'selected', '红')
  await pick(app, 'selected', 'M')
  await app.sees('库存：3')
  await app.tap('numberadd')
  await app.tap('doneselect')
  await app.sees('宝贝在购物车等你哦！')
  await app.leave('GoodsDetail')
  await pick(app, 'handdata', '新鲜水果')
  await pick(app, 'openGoods', '赣南脐橙')
  await app.tap('addcart')
  await expect.poll(() => school.requests('commonAdd?service=srv_rear_mall_cart_info')).toHaveLength(2)
  await app.tap('btnhref')

  await app.sees('颜色:红,尺码:M', 'x1斤')
  await app.tap('selectAll')
  await expect(sum(app)).toContainText('86.80')
  await app.tap('settlement')
  await app.sees('开学季-满50减5', '校庆红包-全场立减3元')
  await app.tap('settlement')
  await app.sees('您还没有选择收货地址!')
  await app.tap('jumpAddList')
  await app.isOn('orderAddressInfoList')
  await app.tap('add')
  await app.fill({
    receive_name: '王老师',
    contact_way: '138',
    regional_name: '行政楼',
    delivery_address: '305室',
  })
  await app.tap('add')
  await app.hasLeft('orderAddressInfoAdd')
  await app.leave('orderAddressInfoList')
  await app.sees('行政楼305室')

  // T-shirts: 78 + 2 delivery - 5 discount. Oranges: 8.80 + 2 delivery + 1 packing. Red packet for both: - 3.
  await expect(sum(app)).toContainText('83.80')
  await app.tap('settlement')
  await app.sees('本次交易金额 ￥83.8')
  await app.page.keyboard.press('Escape')
  await app.hasLeft('cartPayAdd')

  // The platform's red packet reduces the price of the whole order, so its parts are paid together.
  await app.cards('校园超市、鲜果小站一起付款，共¥83.80').locator('[data-action=payItem]').first().click()
  await app.answer('确定')
  await app.sees('本次交易金额 ￥83.8')
  await app.tap('clickPayType')
  await app.fill({ paypwd: '123456' })
  await app.sees('支付成功')

  await app.openScreen('WalletIndexPage')
  await app.sees('￥437.00')
  await app.openScreen('goodsInfoNottopList', { goods_name: 'T恤' })
  await app.sees('库存32')
  await app.openScreen('couponInfoList')
  await app.sees('未使用(1)', '使用记录(3)')
  await app.tap('openLink')
  await app.sees('鲜果小站', '库存49')
  await app.tap('addCar')
  await expect(app.control('selectAll')).toBeChecked()
  await app.sees('去结算(0)')
})

test('a buyer orders one item directly, without the cart, for self-pickup', async ({ app, school }) => {
  await app.signIn('S2002')
  await app.open('校园商城')
  await app.tap('openSearch')
  await app.fill({ goodsname: '苹果' })
  await app.tap('detailshow')
  await app.hasLeft('GoodsSearchHome')
  await pick(app, 'openGoods', '红富士苹果')
  await app.tap('rightgo')
  await app.tap('itemPlus')
  await pick(app, 'onItemFinish', '自取')
  await app.tap('jumpDepot')
  await pick(app, 'selAddressInfo', '西校区驿站')
  await app.hasLeft('depotAddressInfoList')
  await expect(sum(app)).toContainText('26.00')
  await app.tap('settlement')
  await app.sees('本次交易金额 ￥26')
  const { data } = await school.hears('commonAdd?service=srv_rear_mall_order_basic')
  expect((data as Row[])[0]).toMatchObject({
    order_amount: '26.00',
    delivery_mode: '自取',
    child_data_list: [{ data: [{ number: 2, depot_code: 'D02' }] }, { data: [{ coupon_code: 'C0004' }] }],
  })
})

test('one order can combine delivery and self-pickup at the correct price', async ({ app, school }) => {
  await app.signIn('S2002')
  await app.addToCart('G0002', 'G0010')
  await app.openScreen('cartInfo')
  await app.sees('线圈笔记本 A5', '赣南脐橙') // goods that are still loading can't be ticked
  await app.tap('selectAll')
  await app.tap('settlement')
  await app.sees('3号楼205室') // the default address
  const fruits = app.page.locator('section', { hasText: '赣南脐橙' }).filter({ visible: true })
  for (const [mode, price] of [
    ['自取', '23.80'],
    ['配送', '25.80'],
    ['自取', '23.80'],
  ] as const) {
    await fruits.getByText(mode, { exact: true }).click()
    await expect(sum(app)).toContainText(price)
  }
  await app.tap('jumpDepot')
  await pick(app, 'selAddressInfo', '西校区驿站')
  await app.hasLeft('depotAddressInfoList')
  await app.tap('settlement')
  await app.sees('本次交易金额 ￥23.8')
  const [oranges, notebook] = (await school.stored('srv_rear_mall_order_details')).toReversed()
  expect([oranges!.depot_code, notebook!.depot_code]).toEqual(['D02', undefined])
  expect((await school.stored('srv_rear_mall_order_basic')).at(-3)).toMatchObject({
    order_amount: '23.80',
    receive_name: '李娜',
  })
})

test('while the checkout is loading, a second tap on "确定" hits nothing below the choice', async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.openScreen('GoodsDetail', { goods_code: 'G0001' })
  await app.tap('rightgo')
  for (const text of ['红', 'M'])
    await page.locator('[data-action=selected]').getByText(text, { exact: true }).last().click()
  const { x, y, width } = (await app.control('doneselect').boundingBox())!
  const tap = () => page.touchscreen.tap(x + width * 0.75, y + 9)
  const code = app.hold(/\.js$/)
  await tap()
  const held = await code
  await page.waitForTimeout(600)
  await tap()
  await held.continue()
  await app.isOn('cartPayAdd')
  await page.waitForTimeout(300)
  await expect(page.locator('ion-popover')).toHaveCount(0)
})

test('nobody can buy from a merchant who has closed the shop for a break', async ({ app, page }) => {
  await app.signIn('M3001')
  await app.open('商户信息')
  await app.fill({ merchant_state: '歇业' })
  await app.tap('updated')
  await app.hasLeft('merchantInfoUpdate')
  await app.openScreen('merchantInfoList')
  await page.getByText('校园超市').click()
  await expect(page.getByAltText('歇业').first()).toBeVisible()
  await pick(app, 'openGoods', '校庆纪念T恤')
  await expect(app.control('rightgo')).toHaveAttribute('aria-disabled', 'true')
})

test('on a page that the browser has translated, the sum of a cart and the names that a search finds still change', async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.addToCart('G0010')
  await app.openScreen('cartInfo')
  await expect(sum(app)).toContainText('0.00')
  await page.evaluate(translate)
  await app.tap('selectAll')
  await expect(sum(app)).toContainText('8.80')
  await app.sees('去结算(1)')

  await app.openScreen('UserSearchAutodlgPage')
  const people = page.locator('[data-action=onItemSelect]')
  await expect(people.first()).toContainText('王老师')
  await page.evaluate(translate)
  await page.getByRole('searchbox', { name: '搜索' }).fill('孙伟')
  await expect(people).toHaveText([/孙伟/])
})

/** Replaces every text on the page by an element, as the translator of a browser does. */
function translate() {
  const all = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (all.nextNode()) texts.push(all.currentNode as Text)
  for (const text of texts.filter(({ data }) => data.trim())) {
    const translation = document.createElement('font')
    translation.textContent = text.data
    text.replaceWith(translation)
  }
}
