import { expect, test } from './fixtures'
import { fillInFather, step } from './newStudents'

test('a new student reads about a major and completes the personal information', async ({ app }) => {
  await app.signIn('S2007')
  await app.open('线上迎新')
  await step(app, '缴学杂费').click()
  await app.sees('请先完成前置步骤!')

  await app.tap('CollegeIntroduction')
  await app.sees('创建于 1958 年')
  await app.leave('CollegeIntroduction')
  await app.tap('MajorIntroduce')
  await app.page.getByRole('button', { name: '软件技术' }).click()
  await app.sees('软件技术专业学制三年')
  await app.leave('ProfessionalIntroduction')
  await app.leave('MajorIntroduce')

  await step(app, '完善信息').click()
  await app.sees('990101200704122071')
  await fillInFather(app)
  await app.page.mouse.click(195, 60) // a tap beside the form closes the keyboard, but not the form
  const held = app.hold(/family_member_select/)
  await app.tap('applyfn')
  const read = await held
  await app.hasLeft('AddFamily')
  expect(await app.page.getByText('暂无家庭成员信息！').count()).toBe(0) // one has just been saved
  await read.continue()
  await app.sees('父亲 何建国')
  await app.fill({ mobile_phone: '13800002007', address: '青山县', height: '176', weight: '65' })
  await app.fill({ bank_account: '6200000000002007', open_bank: '青山支行' })
  await app.fill({ blood_type: 'O', bank_category: '中国银行', clothes_size: '175#胖', shoe_size: '42' })
  await app.tap('change')
  await app.answer('确认')
  await app.hasLeft('WriteInfor')

  await app.sees('(已提交,可修改)')
  await step(app, '缴学杂费').click()
  await app.sees('是否需要申请绿色通道？')
})

test('a double tap on a choice does not pick the one above it, also in a form that lies above its screen', async ({
  app,
  page,
}) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await app.signIn('S2007')
  await app.open('线上迎新')
  await step(app, '完善信息').click()
  await app.tap('jumpaddpage')
  await app.chooseByDoubleTap('relationship', '母亲')
})

test('a saved family member appears, even if the user has already left the form', async ({ app }) => {
  await app.signIn('S2007')
  await app.open('线上迎新')
  await step(app, '完善信息').click()
  await fillInFather(app)
  const held = app.hold(/family_member$/)
  await app.tap('applyfn')
  const request = await held
  await app.sees('更新中.....')
  await app.goBack()
  await app.tap('close')
  await app.sees('暂无家庭成员信息！')
  await request.continue()
  await app.sees('父亲 何建国')
})

test('a student who has paid can choose a bed and enter the travel plans', async ({ app }) => {
  await app.signIn('S2008')
  await app.open('线上迎新')
  await app.sees('(已缴清)')
  await step(app, '选择床位').click()
  await expect(app.page.getByRole('heading', { name: '人间' })).toHaveText(['3402（4人间）', '3401（6人间）'])
  await app.page.getByRole('checkbox', { name: '2号床位' }).click()
  await app.page.getByRole('checkbox', { name: '1号床位' }).click()
  await expect(app.page.getByRole('checkbox', { checked: true })).toHaveCount(1)
  await app.tap('postselect')
  await app.sees('您确认选择3402宿舍1号床位吗？')
  await app.answer('确认')
  await app.hasLeft('SelectBedPage')

  await app.sees('(已选择)')
  await step(app, '报到行程').click()
  await app.fill({ accompanying_number: '2人', arrived: '火车东站' })
  await app.tap('registerScheSubmit')
  await app.answer('确认')
  await app.sees('(已填写、可修改)')
  await app.hasLeft('RegisterScheduling')
  await step(app, '选择床位').click()
  await app.sees('我的床', '我的宿舍信息：3号公寓楼4层3402宿舍1号床位')
})

test.describe('after the online welcome', () => {
  test.use({ schoolNumber: 'DRESK' })

  test('on-site steps are confirmed at a desk or station, and the student sees them', async ({ app }) => {
    await app.signIn('T1006')
    await app.scan('tno=30&u=2008')
    await app.sees('姓名：许诺', '第1步：身份核验 (进行中)')
    await app.tap('subStep')
    await app.sees('第1步：身份核验 (完成)')
    await app.signOut()

    await app.signIn('S2008')
    await app.scan('biz=new_enrol&id=2')
    await app.tap('subStep')
    await app.page.getByPlaceholder('请输入验证码!').fill('8246')
    await app.answer('确认')
    await app.sees('第4步：领取钥匙 (完成)')

    await app.openScreen('WelHome')
    await expect(app.page.locator('[data-action=setpDes]')).toHaveText([
      '身份核验 (完成)',
      '缴纳学费 (完成)',
      '分配宿舍 (进行中)',
      '领取钥匙 (完成)',
      '领取军训服装 (进行中)',
    ])
  })
})

test("an address that the browser fills in for a family member does not end up in the student's own form", async ({
  app,
  page,
  browser,
}) => {
  test.skip(parseInt(browser.version()) < 140, 'tests can only make newer browsers fill in an address')
  await app.signIn('S2007')
  await app.open('线上迎新')
  await step(app, '完善信息').click()
  await app.tap('jumpaddpage')
  await page.locator('[data-field=full_name] input').click()
  const tools = await page.context().newCDPSession(page)
  const { result } = await tools.send('Runtime.evaluate', { expression: 'document.activeElement' })
  const { node } = await tools.send('DOM.describeNode', { objectId: result.objectId })
  const fields = [
    { name: 'NAME_FULL', value: '何建国' },
    { name: 'ADDRESS_HOME_COUNTRY', value: 'CN' },
    { name: 'PHONE_HOME_WHOLE_NUMBER', value: '13900002007' },
    { name: 'ADDRESS_HOME_STREET_ADDRESS', value: '青山县' },
  ]
  await tools.send('Autofill.trigger', { fieldId: node.backendNodeId, address: { fields } })
  await expect(page.locator('[data-field=telephone] input')).toHaveValue('13900002007')
  await expect(page.locator('[data-field=mobile_phone] input')).toHaveValue('')
  await app.fill({ relationship: '父亲', occupation: '司机' })
  await app.tap('applyfn')
  await app.sees('父亲 何建国')
  await expect(page.locator('article')).toContainText(/13900002007.*青山县/)
})
