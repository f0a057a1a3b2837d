// What people do on a train: the answer is lost or late, they look, go back and do it again. In the end the school
// has stored it once.
import type { Route } from '@playwright/test'
import { expect, test, type App } from './fixtures'

const repairs = 'srv_oa_repair_srv_repair_apply'

async function fillInRepair(app: App) {
  await app.open('在线报修')
  await app.tap('add')
  await app.fill({
    repair_type: '物业报修',
    repair_location: '3号楼402',
    contact_phone: '13800000001',
    fault_desc: '水龙头漏水',
  })
}

test('an application is filed once, though its answers are lost', async ({ app, school }) => {
  await app.signIn('T1001')
  const before = (await school.stored(repairs)).length
  const filed = async () => (await school.stored(repairs)).length - before

  // Only the answer is lost: the app finds the application by itself.
  await fillInRepair(app)
  await school.silence(repairs, { isServed: true })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await filed()).toBe(1)
  await app.leave('ProcDetailPage')
  await app.leave('repairApplyList')

  // The look-up is lost too. The user starts the app anew and applies again.
  await fillInRepair(app)
  await school.silence(repairs, { isServed: true })
  await school.silence(`${repairs}_select`)
  await app.tap('apply')
  await app.sees('没有收到答复，请先查看申请是否已经提交')
  expect(await filed()).toBe(2)
  await app.start()
  await fillInRepair(app)
  await app.tap('apply')
  await app.sees(/的提交已经成功，没有重复提交/)
  await app.answer('确定')
  await app.isOn('ProcDetailPage')
  expect(await filed()).toBe(2)
})

test('an application is filed once, though the user does it again while it waits for its answer', async ({
  app,
  school,
  page,
}) => {
  await app.signIn('T1001')
  const before = (await school.stored(repairs)).length
  const held = new Promise<Route>((hold) => void page.route(/startProc/, hold, { times: 1 }))
  await fillInRepair(app)
  await app.tap('apply')
  const request = await held
  const response = await request.fetch()
  await app.leave('repairApplyAdd')
  await app.leave('repairApplyList')
  await fillInRepair(app)
  await app.tap('apply')
  const toast = page.getByText('上一次提交还在处理中，请勿重复提交')
  await expect(toast).toBeVisible()
  await request.fulfill({ response })
  await expect(toast).toHaveCount(0)
  await app.isOn('repairApplyAdd') // nothing slides over the form that is open by then
  await app.tap('apply')
  await app.sees(/的提交已经成功，没有重复提交/)
  await app.answer('确定')
  await app.isOn('ProcDetailPage')
  expect(await school.stored(repairs)).toHaveLength(before + 1)
})

test('a decision counts once, and the next step is seen before it is decided', async ({
  app,
  school,
  page,
}) => {
  await app.signIn('T1002')
  await app.open('我的待办')
  await page.getByText('意见（张三）').click()
  await app.tap('approveLink')
  await app.fill({ proc_result: '通过' })
  const passes = async () =>
    (await school.stored('records')).filter((row) => row.proc_result === 'pass').length
  const before = await passes()
  await school.silence('approval', { isServed: true })
  await school.silence('srv_proc_record_service_select')
  await app.tap('publicCall')
  await app.sees('没有收到答复，请返回查看审批是否已经生效')
  await app.answer('确定')

  // He looks, as he was told. The same approver has the next step, whose form looks like the last one.
  await app.leave('ApprovalPage')
  await app.sees('领导审批')
  await app.tap('approveLink')
  await app.sees(/的审批已经生效，请先查看现在的步骤/)
  await app.answer('确定')
  expect(await passes()).toBe(before + 1)
  await app.fill({ proc_result: '不通过' })
  await app.tap('publicCall')
  await app.hasLeft('ApprovalPage')
  expect(await passes()).toBe(before + 1)
})

test('an order is placed once and paid once, whatever becomes of its answers', async ({
  app,
  school,
  page,
}) => {
  const orders = 'srv_rear_mall_order_basic'
  const paid = async () =>
    (await school.stored('bank_trades')).filter(({ trade_type }) => trade_type === '商城购物')
  const counts = async () => [(await school.stored(orders)).length, (await paid()).length]
  async function checkOut() {
    await app.open('购物车')
    await app.sees('赣南脐橙')
    if (!(await app.control('selectAll').isChecked())) await app.tap('selectAll')
    await expect(page.locator('[data-field=sumModel]')).toContainText('8.80')
    await app.tap('settlement')
    await app.sees('后勤处')
    await app.tap('settlement')
  }

  await app.signIn('T1002')
  await app.bindPhone()
  await app.openScreen('goodsInfoNottopList', { goods_name: '赣南脐橙' })
  await app.tap('openGoods')
  await app.tap('addcart')
  await app.sees('宝贝在购物车等你哦！')
  const before = await counts()

  // The answer and the look-up are lost. The user starts the app anew, and the order is still there to be paid.
  await app.start()
  await school.silence(orders, { isServed: true })
  await school.silence(`${orders}_select`)
  await checkOut()
  await app.sees('没有收到答复，请先查看我的订单')
  await app.start()
  await checkOut()
  await app.sees(/的提交已经成功，没有重复提交/)
  await app.answer('确定')

  // So are the answer to the payment and its look-up. The order itself tells that it was made.
  await app.sees('本次交易金额')
  await school.silence('srv_pay_qrcode_trade_record_order', { isServed: true })
  await school.silence(`${orders}_select`)
  await app.tap('clickPayType')
  await app.fill({ paypwd: '123456' })
  await app.sees('提交支付信息异常')
  await app.answer('确定')
  await app.isOn('orderBasicDetail')
  await app.sees('准备中')
  await expect(app.control('_orderPay')).toBeHidden()
  expect(await counts()).toEqual(before.map((count) => count + 1))
  expect(await school.stored('srv_rear_mall_cart_info')).toEqual([])
})
