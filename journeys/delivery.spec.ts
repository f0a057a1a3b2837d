import { expect, test } from './fixtures'

test('a student applies to be a courier', async ({ app, school }) => {
  await app.signIn('S2005')
  await app.open('申请配送')
  await app.fill({ regional_code: '东区宿舍' })
  await app.tap('apply')
  await app.sees('请先同意配送条款')
  await app.tap('checkSelect')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  const { data } = await school.hears('startProc?service=srv_rear_mall_delivery_courier')
  expect([data].flat()).toMatchObject([
    { courier_name: 'S2005', user_number: 'S2005', regional_code: '东区宿舍' },
  ])
})

test('a courier grabs a package, and can open the courier card, wages and statistics', async ({ app }) => {
  await app.signIn('S2003')
  await app.open('配送管理')
  await app.sees('配送管理(上班)', 'PC20240001')
  await app.tap('cancelOrderTip')
  await app.answer('确定')
  await app.sees('您手上已有多单', '没有数据')
  await app.tap('resultsb')
  await app.sees('PC20240001', '13800002001')
  await app.tap('resultsd')
  await app.sees('待取货', '完成')
  await expect(app.cards('PC20240003')).toContainText('已签收')
  await app.tap('offDuty')
  await app.sees('配送管理(下班)')
  const shown = {
    courierCodePage: 'PS0001',
    wageInfoList: '126.00',
    statisticalInfoList: '3.00',
    statisticalDetail: '配送编号: PK20240001',
  }
  for (const [screen, text] of Object.entries(shown)) {
    await app.openScreen(screen)
    await app.isOn(screen)
    await app.sees(text)
  }
})

test('a buyer scans a parcel, confirms its receipt and rates the courier', async ({ app }) => {
  await app.signIn('S2001')
  await app.tap('IndexPage')
  await app.scan('PC20240002')
  await app.sees('红富士苹果')
  await app.tap('receiptConfirm')
  await app.answer('确定')
  await app.sees('操作成功')
  await app.isOn('centerEvaluationList')
  await app.openScreen('LogisticNode', { parcel_code: 'PC20240002' })
  await app.sees('您的包裹已经签收')
  await expect(app.control('goelva')).toBeInViewport({ ratio: 1 })
  await app.tap('goelva')
  await app.tap('star3fn')
  await app.tap('adddata')
  await app.hasLeft('CourierEvaluate')
  await expect(app.control('goelva')).toHaveText('查看')
})
