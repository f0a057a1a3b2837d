import { expect, test } from './fixtures'

// With animations: without them, a sheet and the loading indicator above it don't close at the same time.
test.use({ contextOptions: { reducedMotion: 'no-preference' } })

test('a row and a date picker can be opened with a keyboard or a screen reader', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.open('教工请假')
  const row = app.cards().first()
  await row.focus()
  await page.keyboard.press('Enter')
  await app.isOn('tchQingjiaInfoDetail')
  await app.leave('tchQingjiaInfoDetail')
  await app.tap('add')
  await app.isOn('tchQingjiaInfoAdd')

  // While a sheet is open, a screen reader can't reach the screen below it.
  const apply = page.getByRole('button', { name: '申请', exact: true })
  await expect(apply).toHaveCount(1)
  await page.getByRole('combobox', { name: '请假开始时间' }).click()
  await expect(page.getByRole('slider', { name: '月' })).toBeVisible()
  await expect(apply).toHaveCount(0)
  await app.tap('cancelDate')
  await expect(apply).toHaveCount(1)
})

test('a screen reader can read the order form that opens from a sheet', async ({ app, page }) => {
  const reader = await page.context().newCDPSession(page)
  await reader.send('Accessibility.enable')
  const hears = async (text: string) => {
    const { nodes } = await reader.send('Accessibility.getFullAXTree')
    // Older versions of Chromium keep hidden buttons in the tree, and mark them as hidden for the screen reader.
    const heard = nodes.filter(({ properties }) => !properties?.some(({ name }) => name === 'hidden'))
    return JSON.stringify(heard).includes(text)
  }
  const press = (name: string) => page.getByRole('button', { name, exact: true }).press('Enter')
  await app.signIn('S2001')
  await app.openScreen('GoodsDetail', { goods_code: 'G0001' })
  await press('立即购买')
  for (const choice of ['红', 'M']) await page.getByRole('button', { name: choice, exact: true }).click()
  await app.sees('库存：3')
  await press('确定')
  await expect(page.getByRole('button', { name: '提交订单' })).toBeVisible()
  await expect.poll(() => hears('提交订单')).toBe(true)

  // The next sheet must also hide the form from Chromium's accessibility tree, not only from Playwright's locators.
  await page.getByRole('combobox', { name: '店铺优惠' }).press('Enter')
  await expect(page.getByRole('checkbox', { name: '不使用优惠' })).toBeVisible()
  await expect.poll(() => hears('提交订单')).toBe(false)
})
