import { expect, test, type App } from './fixtures'

const tapOn = (app: App, text: string, action: string) =>
  app.cards(text).locator(`[data-action=${action}]`).first().click()

test('a buyer cancels one order, pays for another and requests a refund for one of its items', async ({
  app,
  school,
  page,
}) => {
  await app.signIn()
  await app.bindPhone()

  await app.open('我的订单')
  await app.tap('mine')
  await expect(app.cards()).toHaveCount(2)
  const movements = 'srv_rear_mall_goods_supply_number'
  await school.silence(movements)
  await tapOn(app, '矿泉水', 'caOrderTip')
  await app.answer('确定')
  await expect(app.cards()).toHaveCount(1)
  await app.tap('mine')
  await expect.poll(() => school.stored(movements)).toHaveLength(1)
  await app.tap('payItem')
  await app.tap('clickPayType')
  await app.fill({ paypwd: '123456' })
  await app.sees('没有数据')

  await app.tap('gotoOrder')
  await app.cards('线圈笔记本').getByText('线圈笔记本').click()
  await app.sees('订单详情', '¥36.90')
  await app.tap('orderServiceAdd')
  await app.sees('仅退款')
  await app.fill({ back_reasons: '卖家缺货' })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect((await school.hears('startProc?service=srv_rear_mall_order_service')).data).toEqual({
    ...{ order_code: 'M2024T10013690', order_details_code: 'M2024T10013690-2', goods_code: 'G0003' },
    ...{ goods_name: '中性笔 0.5mm 12支装', back_type: '仅退款', back_reasons: '卖家缺货' },
    ...{ back_number: 1, back_amount_apply: '12.90' },
  })
  await app.hasLeft('orderServiceAdd')
  await app.leave('ProcDetailPage')
  await app.sees('准备中 · 待审核')
  const reads = async () => (await school.requests('service=srv_rear_mall_order_details_select')).length
  const before = await reads()
  await app.leave('orderBasicDetail')
  await expect(app.cards()).toHaveCount(3)
  await expect.poll(reads).toBe(before + 3) // `silence` must lose the next read, not one of these

  await school.silence('srv_rear_mall_order_details_select')
  await app.openScreen('orderBasicRefund')
  await expect(app.cards()).toHaveCount(4)
  const unread = app.cards().filter({ has: page.locator('[data-action=retry]') })
  await expect(unread).toContainText('查看详情')
  await unread.locator('[data-action=retry]').click()
  await expect(unread).toHaveCount(0)
  await expect(app.cards()).toHaveCount(4)
  await tapOn(app, '红,S', 'orderBasicRefundDetail')
  await app.sees('退款完成', '退款总金额:￥39.00', /李四:商户审核.*审核通过/)
})

test('an order can be picked up or received parcel by parcel, and then rated', async ({ app, school }) => {
  await app.signIn()
  await app.push('tapped', { type: 'o2o', opt: 'deliver', order_code: 'M2024T10011300' })
  await app.tap('zuoItem')
  await app.sees('待评价')
  await app.leave('orderBasicDetail')

  await app.openScreen('orderBasicList', { data_sq: 4 })
  await app.tap('orderDetailsParcelList')
  await expect(app.cards('PC20240101')).toContainText('红富士苹果')
  await expect(app.cards('PC20240102')).toContainText('矿泉水')
  for (const [parcel, waiting] of [
    ['PC20240101', 2],
    ['PC20240102', 3],
  ] as const) {
    await tapOn(app, parcel, 'receive')
    await app.tap('receiptConfirm')
    await app.answer('确定')
    await app.isOn('centerEvaluationList')
    await expect(app.cards()).toHaveCount(waiting)
    await app.leave('centerEvaluationList')
    await app.leave('waybillBasicDetail')
    await expect(app.cards(parcel)).toContainText('已完成')
  }

  await app.openScreen('centerEvaluationList')
  await tapOn(app, '冰淇淋', 'GoodsAppraise')
  await app.tap('starfn')
  await app.fill({ starval: '很好吃' })
  for (const score of ['star1fn', 'star2fn', 'star3fn']) await app.tap(score)
  await school.silence('srv_rear_mall_evaluated_goods')
  await school.silence('srv_rear_mall_evaluated_goods_select')
  await app.tap('addmevalute')
  await app.answer('确定')
  await app.tap('addmevalute')
  await app.hasLeft('GoodsAppraise')
  await expect(app.cards()).toHaveCount(2)
  await app.tap('already-evaluate')
  await expect(app.cards('冰淇淋')).toContainText('显示评价')
})

test('other buyers cannot see an order, and the merchant can see but not pay it', async ({ app }) => {
  await app.signIn('S2001')
  await app.open('我的包裹')
  await expect(app.cards()).toHaveText([/PC20240001/, /PC20240002/, /PC20240003/])
  await app.openScreen('orderBasicRefund')
  await app.sees('没有数据')
  await app.openScreen('orderBasicDetail', { order_code: 'M2024T10013690' })
  await app.isOn('orderBasicDetail')
  await app.sees('没有数据')

  await app.signOut()
  await app.signIn('M3001')
  await app.openScreen('orderBasicDetail', { order_code: 'M2024T10013690' })
  await app.sees('等待买家付款')
  await expect(app.control('_orderPay')).toHaveCount(0)
})
