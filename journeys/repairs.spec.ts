import { expect, test, type App } from './fixtures'

test('one user files a repair request, and another approves it', async ({ app, school }) => {
  await app.signIn('T1001')
  await app.open('在线报修')
  await app.tap('add')
  await app.tap('apply')
  await app.sees(
    '请检查输入！',
    '------报修类型: 必须选择',
    '------报修位置必须输入',
    '------联系人电话必须输入',
  )

  const request = {
    repair_type: '通信网络报修',
    repair_location: '3号楼',
    contact_phone: '13800000001',
    fault_desc: '电压<U额定，\n  灯不亮',
  }
  await app.fill({ ...request, contact_phone: '+86 138-0000-0001' }) // as it is pasted from an address book
  await school.refuse('srv_oa_repair_srv_repair_apply', '位置不存在')
  await app.tap('apply')
  await app.sees('位置不存在')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await school.hears('startProc?service=srv_oa_repair_srv_repair_apply')).toMatchObject({
    proc_name: 'proc-oa-repair-proc-repair-apply',
    data: { ...request, contact_name: 'T1001' }, // stored values, not shown texts
  })
  await app.leave('ProcDetailPage')
  await app.sees('电压<U额定， 灯不亮')
  await app.signOut()

  await app.signIn('T1002')
  await app.open('在线报修')
  await app.tap('toApprovedByMe')
  await app.page.getByText('电压<U额定， 灯不亮').click()
  await expect(app.page.locator('.typed').filter({ visible: true }).first()).toHaveText(request.fault_desc, {
    useInnerText: true,
  })
  await app.sees('部门审核')
  await app.tap('approveLink')
  await app.fill({ proc_result: '通过', remark: '马上处理' })
  await app.tap('publicCall')
  await app.hasLeft('ApprovalPage')
  expect(await school.hears('approval?service=undefined')).toMatchObject({
    action_type: 'submit',
    data: { proc_result: 'pass', remark: '马上处理' },
  })
  await app.sees('领导审批') // the screen below has reloaded the record
})

for (const [press, delay] of [
  ['tap', undefined],
  ['slow click', 100],
] as const)
  test(`a ${press} opens a picker even if an error message moves it`, async ({ app, page }) => {
    await app.signIn('T1001')
    await app.openScreen('repairApplyAdd')
    await page.getByLabel('报修位置').tap()
    const picker = page.getByLabel('联系人姓名')
    const position = { x: 9, y: 4 }
    await (delay ? picker.click({ position, delay }) : picker.tap({ position }))
    await app.isOn('AutodlgPage')
    await app.sees('------报修位置必须输入')
  })

test('an applicant sees why a request was returned, and can replace the contact person', async ({
  app,
  school,
}) => {
  await app.signIn('S2002')
  await app.open('在线报修')
  await app.cards('待提交').click()
  await app.sees('处理记录', /部门审核 李四/)
  await app.tap('editLink')
  await app.fill({ contact_name: '刘芳' })
  await app.tap('updated')
  await app.answer('确定')
  await app.hasLeft('repairApplyUpdate')
  await app.sees('刘芳', '部门审核')
  await expect(app.control('editLink')).toHaveCount(0)
  const corrected = { contact_name: 'T1003', user_disp: '刘芳', proc_state: '部门审核', create_user: 'S2002' }
  expect(await school.stored('srv_oa_repair_srv_repair_apply')).toContainEqual(
    expect.objectContaining(corrected),
  )
})

test('the last tapped tab shows its own rows, even if responses for other tabs arrive later', async ({
  app,
  page,
  school,
}) => {
  await app.signIn('T1001')
  await app.open('在线报修')
  const states = page.locator('article .badge')
  await expect(states).toHaveText(['部门审核', '领导审批', '待提交', '完成', '拒绝'])

  const late = page.waitForResponse(
    (response) => response.request().postDataJSON()?.proc_data_type === 'myall',
  )
  await school.behave({ delay: 1500 })
  await app.tap('all')
  const asked = () => school.hears('select?service=srv_oa_repair_srv_repair_apply_select')
  await expect.poll(async () => (await asked()).proc_data_type).toBe('myall')
  await school.behave({ delay: 0 })
  await app.tap('toApprovedByMe')
  await app.tap('mine')
  await expect(states).toHaveText(['完成'])
  await late
  await expect(states).toHaveText(['完成'])
})

test("a user whose browser can't read a picture, such as a damaged one, is told to choose another one", async ({
  app,
}) => {
  await app.signIn('T1001')
  await app.openScreen('repairApplyAdd')
  await app.addPictures('package.json')
  await app.sees('没有取得图片，请换一张，或允许本应用使用相机和照片')
  await app.addPictures('public/assets/img/goods.png')
  await expect(app.control('openFile')).toHaveCount(1)
})

test('a repair request is sent without the pictures that were removed', async ({ app, page, school }) => {
  await app.signIn('T1001')
  await app.open('在线报修')
  await app.tap('add')
  await app.fill({ repair_type: '其他', repair_location: '3号楼', contact_phone: '13800000001' })

  await app.addPictures('public/assets/img/goods.png', 'public/assets/img/logo.png')
  const pictures = page.locator('[data-action=openFile]').filter({ visible: true })
  await expect(pictures).toHaveCount(2)
  await page.locator('[data-action=removeImage]').first().dblclick() // the second tap removes no other picture
  await app.sees('删除成功')
  await expect(pictures).toHaveCount(1)

  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  const { data } = await school.hears('startProc?service=srv_oa_repair_srv_repair_apply')
  expect(data).toMatchObject({ img_url: expect.stringMatching(/^F\d+$/) })
  await app.tap('back')
  await page.getByText('3号楼', { exact: true }).last().click()
  await expect(page.locator('[data-screen=repairApplyDetail] [data-action=openFile]')).toHaveCount(1)
  await expect(page.locator('[data-screen=repairApplyDetail] [data-action=removeImage]')).toHaveCount(0)
})

for (const [way, giveUp] of [
  ['the back button', (app: App) => app.goBack()],
  [
    'a tap beside the indicator, after a minute',
    async ({ page }: App) => {
      await page.mouse.click(195, 700)
      await page.clock.fastForward(60_000)
      await page
        .locator('ion-loading ion-backdrop:not(.backdrop-no-tappable)')
        .click({ position: { x: 195, y: 700 } })
    },
  ],
] as const)
  test(`a slow picture upload can be cancelled with ${way}, and the request is sent without the picture`, async ({
    app,
    page,
    school,
  }) => {
    await app.signIn('T1001')
    await app.open('在线报修')
    await app.tap('add')
    await app.fill({ repair_type: '其他', repair_location: '3号楼', contact_phone: '13800000001' })
    await page.route(/\/upload/, () => {}) // gets no response
    await page.clock.install()
    await app.addPictures('public/assets/img/goods.png')
    await app.sees('正在上传')
    await giveUp(app)
    await app.sees('已取消上传')
    await app.tap('apply')
    const { data } = await school.hears('startProc?service=srv_oa_repair_srv_repair_apply')
    expect(data).not.toHaveProperty('img_url')
  })
