import { expect, test } from './fixtures'

test('only one room-mate at a time can use the hot water, and a meter whose binding failed can be bound again', async ({
  app,
  school,
}) => {
  const valve = () => app.control('switchchange')
  await app.signIn('S2002')
  await app.openScreen('MeterPage')
  await expect(valve()).not.toBeChecked()
  const request = app.hold(/update/)
  await valve().click()
  await app.sees('正在提交')
  await valve().click() // this second tap also asks to open the valve, not to close it
  await app.sees('开闸成功')
  await (await request).continue()
  await app.sees('当前水表已经是打开状态!')
  await expect(valve()).toBeChecked()
  expect(await school.hears('update?module=third')).toEqual({
    serviceName: 'srv_meter_valve_control',
    queryMethod: 'update',
    interfaceName: 'update',
    condition: [
      { colName: 'meter_no', ruleType: 'eq', value: 'H3205' },
      { colName: 'state', ruleType: 'eq', value: '开' },
    ],
  })
  await app.signOut()

  await app.signIn('S2004')
  await app.openScreen('MeterPage')
  await expect(valve()).not.toBeChecked()
  await valve().click()
  await app.sees('热水正在被同宿舍的其他账号使用')
  await expect(valve()).not.toBeChecked()
  await app.signOut()

  await app.signIn('S2003')
  await app.openScreen('MeterPanel', { name: '热水表' })
  await app.sees('失败')
  await app.tap('rebindHot')
  await app.sees('绑定成功')
})

test('a top-up is taken from the wallet, added to the meter and listed in the records', async ({
  app,
  school,
  page,
}) => {
  const electricity = page.locator('[data-field=电表]')
  await app.signIn('S2002')
  await app.bindPhone()

  await app.tap('PersonPage')
  await app.tap('MeterPage')
  await expect(electricity).toContainText('剩余度数：50.00度')
  await electricity.getByText('充值').click()
  await app.sees('45.50元', '佩莫大学')
  await page.getByRole('button', { name: '￥20' }).click()
  await app.tap('subPay')
  const topUp = page.waitForRequest(/add\?module=third/)
  await app.fill({ paypwd: '123456' })
  await app.hasLeft('LifePay')
  await expect(electricity).toContainText('剩余度数：83.33度')
  expect(await school.requests('add?module=third')).toMatchObject([
    { data: [{ app_id: 'ele_meter', meter_no: 'E3205', meter_type: '电表', order_amount: 20 }] },
  ])

  // A browser sends the request again by itself if the connection breaks before the response. It is still paid once.
  const sent = { url: (await topUp).url(), body: (await topUp).postData() }
  const repeat = ({ url, body }: typeof sent) =>
    fetch(url, { method: 'POST', credentials: 'include', body }).then((answer) => answer.json())
  expect(await page.evaluate(repeat, sent)).toMatchObject({ resultMessage: '支付成功' })

  await electricity.getByText('查询').click()
  await app.sees('电表读数:2478.00度') // the latest reading
  await page
    .locator('ion-infinite-scroll')
    .last()
    .evaluate((end) => end.scrollIntoView())
  await expect(page.locator('.line', { hasText: '电表读数:' }).nth(40)).toBeAttached()
  await expect(page.getByText('用量:-')).toHaveCount(0)
  await app.tap('recharge-recording')
  await app.sees('3号楼2层205号', '合计缴费:190.00')
  await app.openScreen('WalletIndexPage')
  await app.sees('￥25.50')
})
