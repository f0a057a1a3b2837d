import { expect, test, type App, type Row } from './fixtures'

// The payment codes of two orders at the campus shop.
const paper = 'tno=03&c=M3001&o=1'
const apples = 'tno=03&c=M3001&o=2'

test('a new user sets a payment password, binds the phone and pays once', async ({ app, school, page }) => {
  await app.signIn('S2001')
  await app.scan(apples)
  await app.sees('您还没有设置支付密码,请先设置支付密码!')
  await press(app, '135790')
  await app.openScreen('AboutPage')
  await page.keyboard.type('1') // not a digit of the password, whose screen is covered
  await app.leave('AboutPage')
  await page.keyboard.type('135790') // on a computer
  await app.sees('支付密码设置成功')
  await app.hasLeft('ModifyPayPassPage')

  await app.scan(apples)
  await app.tap('clickPayType')
  await app.fill({ paypwd: '135790' })
  await app.sees('您还没有绑定手机,请先绑定手机!')
  await app.tap('sendCode')
  await app.sees('(5分钟内有效)')
  await app.fill({ vercode: await school.lastSms() })
  await app.tap('subind')
  await app.answer('确认')
  await app.sees('绑定成功')
  await app.hasLeft('BindSignkeyPage')

  await app.scan(apples)
  await app.tap('clickPayType')
  await app.fill({ paypwd: '111111' })
  await app.sees('支付密码错误,请重新输入', '余额:￥200.00')

  // While the payment request is pending, the back button doesn't close the indicator.
  const held = app.hold(/add\?service=srv_pay_qrcode_trade_record_order/)
  await app.fill({ paypwd: '135790' })
  const request = await held
  await app.sees('支付中...')
  await app.goBack()
  await page.waitForTimeout(500)
  await app.sees('支付中...')
  await request.continue()
  await app.sees('支付成功')
  const [refused, paid] = await rows(school.requests('add?service=srv_pay_qrcode_trade_record_order'))
  expect(paid!.pay_account_pay_key).toBe(refused!.pay_account_pay_key)
  await expect.poll(() => rows(school.requests('srv_rear_mall_goods_supply_number'))).toHaveLength(1)

  await app.scan(apples)
  await app.sees('订单状态:准备中')
  await app.open('我的钱包')
  await app.sees('￥187.50')
  await app.tap('WalletDetailListPage')
  await app.sees('商城购物', '交易金额：12.5')

  const plain = await page.evaluate(() => JSON.stringify(localStorage))
  for (const secret of ['135790', paid!.pay_account_pay_key, paid!.sign]) expect(plain).not.toContain(secret)
})

test('a transfer is booked only once, even if its response is lost', async ({ app, school, page }) => {
  await app.signIn('M3001')
  await app.open('我的钱包')
  await app.tap('PaymentQrcodePage')
  await app.sees('扫一扫，向我付款')
  const { condition } = await school.hears('update?service=srv_pay_qrcode_trade_key')
  const signature = (condition as Row[]).find(({ colName }) => colName === 'account_code')!.value
  await app.signOut()

  await app.signIn('T1001')
  await app.scan(`tno=01&signature=${signature}`)
  await app.sees('昵称：陈师傅')
  const transfer = async (monery: string) => {
    await app.fill({ monery })
    await app.tap('subPayMent')
  }
  await transfer('1e3')
  await app.sees('请输入正确金额!')
  await transfer('20.50')
  await app.sees('您确认向商户转账20.5元?')
  await app.answer('确定')
  await app.sees('请输入支付密码')

  // The response is lost, and the bills can't be read either. The user restarts the app and repeats the transfer.
  await school.silence('srv_pay_qrcode_trade_record', { isServed: true })
  await school.silence('srv_pay_qrcode_trade_record_app_select')
  await page.getByPlaceholder('请输入密码').fill('123456')
  await app.answer('确定')
  await app.sees('支付提交异常,请稍候在试!')
  await app.start()
  await app.scan(`tno=01&signature=${signature}`)
  await app.sees('昵称：陈师傅')
  await transfer('20.50')
  await app.answer('确定')
  await app.sees(/的提交已经成功，没有重复提交/)
  await app.answer('确定')
  await app.hasLeft('PayPaymentPage')
  await app.open('我的钱包')
  await app.sees('￥500.30')
  const orders = await school.stored('srv_rear_order_info_basic')
  expect(orders.filter((row) => row.pay_method === '扫码支付')).toMatchObject([{ order_status: '已付款' }])
})

test('orders and top-ups through WeChat succeed only if the user has paid there', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.scan(paper)
  await app.tap('weixinPay')
  await page.getByRole('button', { name: '取消支付' }).click()
  await app.sees('缴费失败!')
  await app.tap('weixinPay')
  await page.getByRole('button', { name: '支付成功' }).click()
  await app.sees('微信支付成功!')
  await app.scan(paper)
  await app.sees('订单状态:准备中')

  await app.open('我的钱包')
  await app.sees('￥520.80')
  await app.tap('PayChongzhiPage')
  await page.getByText('50元').click()
  await app.tap('serSbuOrder')
  await page.getByRole('button', { name: '取消支付' }).click()
  await app.sees('充值失败!')
  await app.tap('serSbuOrder')
  await page.getByRole('button', { name: '支付成功' }).click()
  await app.sees('充值成功!', '￥570.80')
})

test('a user who forgot the payment password can set a new one with an SMS code', async ({ app, school }) => {
  await app.signIn('T1001')
  await app.open('我的钱包')
  await app.sees('￥520.80')
  await app.tap('ModifyPayPassPage')
  await app.sees('请输入旧密码')
  await press(app, '000000', '224466', '224466')
  await app.sees('旧密码错误')

  await app.tap('forget')
  await app.tap('sendCode')
  await app.sees('(5分钟内有效)')
  await app.fill({ vercode: '000000' })
  await app.tap('subind')
  await app.sees('验证码错误或已失效')
  await app.fill({ vercode: await school.lastSms() })
  await app.tap('subind')
  await app.hasLeft('CheckPayMobilePage')
  await press(app, '224466', '224466')
  await app.sees('密码设置成功!')
  await app.isOn('WalletIndexPage')
})

/** Types passwords on the on-screen keypad, as soon as it accepts input. */
async function press(app: App, ...passwords: string[]) {
  const keys = app.page.locator('[aria-busy=false] > [data-action=inputPassword]')
  for (const digit of passwords.join('')) await keys.filter({ hasText: digit }).click()
}

/** Returns the `data` rows of these requests. */
async function rows(requests: Promise<Row[]>): Promise<Row[]> {
  return (await requests).flatMap(({ data }) => data as Row[])
}
