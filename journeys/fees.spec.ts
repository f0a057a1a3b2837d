import { expect, test, type App } from './fixtures'
import { fillInFather, step } from './newStudents'

const field = (app: App, name: string) => app.page.locator(`[data-field=${name}]`)

/** Pays through WeChat, with some optional items unticked, and waits until all payment screens have closed. */
async function pay(app: App, batches?: string) {
  await app.tap('pushAlipay')
  await app.answer('拒绝并支付')
  await app.tap('subWxPay')
  if (batches) await app.answer(batches)
  await app.page.getByRole('button', { name: '支付成功' }).click()
  for (const screen of ['WxDetail', 'PayCostPage', 'PayCostList']) await app.hasLeft(screen)
}

test('a student ticks an optional item and pays the fees through WeChat', async ({ app, school, page }) => {
  await app.signIn('S2001')
  await app.open('线上缴费')
  await page.getByRole('checkbox', { name: '教材费' }).click()
  await app.sees('当前选项不建议取消！')
  await expect(page.getByRole('checkbox', { name: '教材费' })).toBeChecked()
  await app.tap('subnext')
  await expect(field(app, 'to_pay_amount2')).toContainText('￥5571')
  await page.getByRole('checkbox', { name: '大学生医疗保险' }).click()
  await expect(field(app, 'to_pay_amount2')).toContainText('￥5851.00')
  await pay(app)
  expect(await school.requests('serviceName=srv_Wechat_Actual_charge_service')).toMatchObject([
    { data: [{ charge_amount: '585100', optionids: '1-3' }] },
  ])

  await app.open('线上缴费')
  await app.tap('subnext')
  await expect(field(app, 'chargeRecordList')).toContainText('￥5851')
  await app.sees('已缴清', '(已缴)￥280', '实缴金额:5851')
  await expect(app.control('pushAlipay')).toBeHidden()
})

test('a new student corrects a green-channel application, pays in two instalments and can then choose a bed', async ({
  app,
  page,
}) => {
  test.slow()
  async function decide(proc_result: string, state: string) {
    await app.signOut()
    await app.signIn('T1006')
    await app.open('绿色通道')
    await page.getByText('申请人:何晨').click()
    await app.tap('approveLink')
    await app.fill({ proc_result })
    await app.tap('publicCall')
    await app.hasLeft('GreenApproval')
    await expect(page.locator('[data-field="fields.proc_state"]')).toContainText(state)
    await app.signOut()
    await app.signIn('S2007')
    await app.open('线上迎新')
  }
  await app.signIn('S2007')
  await app.open('线上迎新')
  await step(app, '完善信息').click()
  await fillInFather(app)
  await app.tap('applyfn')
  await app.sees('父亲 何建国')
  await app.fill({ mobile_phone: '13800002007', address: '青山县', height: '176', weight: '65' })
  await app.fill({ bank_account: '6200000000002007', open_bank: '青山支行' })
  await app.fill({ blood_type: 'O', bank_category: '中国银行', clothes_size: '175#', shoe_size: '42' })
  await app.tap('change')
  await app.answer('确认')
  await app.sees('(已提交,可修改)')

  await step(app, '缴学杂费').click()
  await app.answer('申请绿色通道')
  await app.sees('11000.00')
  await app.fill({ deferred_amount: '9000', family_population: '4' })
  await app.tap('pickDate')
  await app.tap('confirmDate')
  await app.addPictures('public/assets/img/default_bg.png')
  await expect(app.control('removeImage')).toBeVisible()
  await app.tap('gopost')
  await app.hasLeft('greenApplyPelmoAdd')
  await app.leave('ProcDetailPage')
  await app.sees('(学生处审核)')

  await decide('返回开始', '待提交')
  await step(app, '绿色通道').click()
  await app.fill({ deferred_amount: '6000' })
  await app.tap('blurcheckamount')
  await app.answer('确定')
  await app.sees('(学生处审核)')
  await decide('通过', '完成')

  for (const [owed, batches] of [['￥11650.5', '分批支付'], ['￥1650.5']]) {
    await app.sees('(完成)')
    await step(app, '缴学杂费').click()
    await app.tap('subnext')
    await expect(field(app, 'to_pay_amount2')).toContainText(owed!)
    await pay(app, batches)
  }
  await app.sees('(已缴清)')
  await step(app, '选择床位').click()
  await app.isOn('SelectBedPage')
})
