import { expect, test, type App } from './fixtures'

async function pickUsers(app: App, open: () => Promise<void>, name: string) {
  await open()
  await app.page.locator('[data-action=onItemSelect]', { hasText: name }).click()
  await app.tap('onOk')
  await app.hasLeft('FinderListPage')
}

async function reply(app: App, leader: string, answer: Record<string, string>) {
  await app.signIn(leader)
  await app.open('请示管理')
  await app.tap('tomy')
  await app.cards('关于增设自习室的请示').click()
  await app.sees('图书馆座位不足')
  await app.tap('add')
  await app.fill(answer)
  await app.tap('apply')
  await app.sees('批复成功')
  await app.hasLeft('replyAdd')
  await app.signOut()
}

test('a leader forwards a request to another leader, who approves it', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.open('请示管理')
  await app.tap('add')
  await app.fill({
    consult_name: '关于增设自习室的请示',
    impt_level: '教学',
    pri_level: '普通',
    resume: '图书馆座位不足',
  })
  await pickUsers(app, () => app.tap('pick'), '李四')
  await app.addPictures('public/assets/img/default_bg.png')
  await expect(app.control('openFile')).toBeVisible()
  await app.tap('apply')
  await app.sees('提交成功')
  await app.hasLeft('pelmoRequestAdd')
  await app.signOut()

  await reply(app, 'T1002', {
    reply_type_type: '转交',
    leader_uid: '刘芳',
    reply_opinion: '请教务处安排，下周一开放自习室',
  })
  await reply(app, 'T1003', { reply_type_type: '同意', reply_opinion: '下周开放' })

  await app.signIn('T1001')
  await app.open('请示管理')
  const request = app.cards('关于增设自习室的请示')
  await expect(request).toContainText('已批复')
  await request.click()
  await app.isOn('replyList')
  await app.tap('mine')
  await app.sees('请教务处安排', '批复人:刘芳')
  const opinion = await page.getByText('请教务处安排').boundingBox()
  expect(opinion!.height).toBeLessThan(30) // one line: the text may use the whole width of the card
  await expect(page.getByText('未处理')).toHaveCount(0)
  await page.getByText('下周开放').click()
  await app.sees('请示批复详情', '批复说明')
})

test('an interrupted reply is completed when the request is shown again', async ({ app, school, page }) => {
  const deliveries = async () =>
    (await school.stored('srv_sys_public_receive_user'))
      .filter(({ request_id }) => request_id === 1)
      .map(({ user_number, biz_status }) => `${user_number} ${biz_status}`)
  const answers = async () =>
    (await school.stored('srv_oa_consult_reply_info'))
      .filter(({ request_id }) => request_id === 1)
      .map(({ reply_type }) => reply_type)

  // The row for the next leader is lost, and the user leaves the form.
  await app.signIn('T1002')
  await app.open('请示管理')
  await app.cards('更换核心交换机').click()
  await app.sees('妥否，请批示。')
  await app.tap('add')
  await app.fill({ reply_type_type: '转交', leader_uid: '刘芳', reply_opinion: '请核算' })
  await page.route('**/commonAdd?service=srv_oa_consult_reply_info', async (route) => {
    if (route.request().postData()!.includes('提交请示')) await route.abort()
    else await route.continue()
  })
  await app.tap('apply')
  await app.answer('确定')
  await app.sees('已提交，内容不能再修改')
  expect([await answers(), await deliveries()]).toEqual([['转交'], ['T1002 未处理']])
  await page.unroute('**/commonAdd?service=srv_oa_consult_reply_info')
  await app.leave('replyAdd')
  await app.sees('上次没有完成的提交已经完成')
  expect([await answers(), await deliveries()]).toEqual([
    ['转交', '提交请示'],
    ['T1002 已处理', 'T1003 未处理'],
  ])
})

test.describe('at Tavro', () => {
  test.use({ schoolNumber: 'TAVRO' })

  test('a request passes all approval steps, and the last one names the people who carry it out', async ({
    app,
    page,
    school,
  }) => {
    await app.signIn('T1001')
    await app.open('请示新增')
    await app.fill({ consult_name: '关于增设自习室的请示', consult_type: '学院' })
    await app.tap('apply')
    await app.isOn('ProcDetailPage')
    await app.signOut()

    await app.signIn('T1002')
    await app.open('请示')
    await app.cards('关于增设自习室的请示').click()
    for (const step of [4, 5, 6]) {
      await app.tap('approveLink')
      await app.fill({ proc_result: '通过' })
      if (step === 6) await pickUsers(app, () => app.tap('pushUserList'), '刘芳')
      await app.tap('publicCall')
      await app.hasLeft('ApprovalRequestInfoPage')
    }
    expect(await school.hears('approval?service=undefined')).toMatchObject({
      service_data: [{ condition: [{ value: 6 }], data: [{ user_d2: expect.stringContaining('T1003') }] }],
    })
    await app.leave('requestInfoDetail')
    await expect(page.locator('article').first()).toContainText('完成')
  })
})
