// A bad connection, as on a train: the response is lost or late, and the user goes back and tries again. In the end the
// school must have stored the write once.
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

test('an application is stored once, even if its response is lost', async ({ app, page, school }) => {
  await app.signIn('T1001')
  const before = (await school.stored(repairs)).length
  const filed = async () => (await school.stored(repairs)).length - before

  // Only the response is lost: the app finds the stored application by itself.
  await fillInRepair(app)
  await school.silence(repairs, { isServed: true })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await filed()).toBe(1)
  await app.leave('ProcDetailPage')
  await app.leave('repairApplyList')

  // The response and the look-up are lost. The user restarts the app and applies again.
  await fillInRepair(app)
  await school.silence(repairs, { isServed: true })
  await school.silence(`${repairs}_select`)
  await app.tap('apply')
  await app.sees('没有收到答复，请先查看申请是否已经提交')
  expect(await filed()).toBe(2)
  const notes = await page.evaluate(() => localStorage.getItem('write_attempts'))
  expect(notes).not.toContain('水龙头漏水') // the notes are still there after a sign-out
  await app.start()
  await fillInRepair(app)
  await app.tap('apply')
  await app.sees(/的提交已经成功，没有重复提交/)
  await app.answer('确定')
  await app.isOn('ProcDetailPage')
  expect(await filed()).toBe(2)
})

test('an application is stored once, even if the user applies again before the response arrives', async ({
  app,
  school,
  page,
}) => {
  await app.signIn('T1001')
  const before = (await school.stored(repairs)).length
  const held = app.hold(/startProc/)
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
  await app.isOn('repairApplyAdd') // the late response opens no screen over the new form
  await app.tap('apply')
  await app.sees(/的提交已经成功，没有重复提交/)
  await app.answer('确定')
  await app.isOn('ProcDetailPage')
  expect(await school.stored(repairs)).toHaveLength(before + 1)
})

test('a decision whose response is lost counts only for its own step, not for the next one', async ({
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

  // The approver goes back to check. The next step has the same approver, and its form looks like the last one.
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

test('an order is placed once and paid once, even if the responses are lost', async ({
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

  // The response and the look-up are lost. The user restarts the app, and can still pay for the order.
  await app.start()
  await school.silence(orders, { isServed: true })
  await school.silence(`${orders}_select`)
  await checkOut()
  await app.sees('没有收到答复，请先查看我的订单')
  await app.start()
  await checkOut()
  await app.sees(/的提交已经成功，没有重复提交/)
  await app.answer('确定')

  // The response to the payment and its look-up are lost too. The order's own screen shows that it is paid.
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

test('in a browser, a checkout ends with its order even if no more code can be loaded', async ({
  app,
  school,
  page,
}) => {
  await app.signIn('T1002')
  await app.addToCart('G0010')
  await app.openScreen('cartInfo')
  await app.tap('selectAll')
  await app.tap('settlement')
  await app.sees('后勤处')
  await page.route(/\/assets\/.*\.js/, (route) => route.abort())
  await app.tap('settlement')
  await app.sees('页面打开失败，请检查网络或刷新页面')
  await app.hasLeft('cartPayAdd')
  expect(await school.stored('srv_rear_mall_cart_info')).toEqual([]) // the goods were ordered
})
