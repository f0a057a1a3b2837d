import { expect, test, type Row } from './fixtures'

test('if two students apply for the same piano hour, approving one books the hour and rejects the other', async ({
  app,
  page,
}) => {
  for (const student of ['S2005', 'S2004']) {
    await app.signIn(student)
    await app.open('琴房预定')
    await app.tap('toTargetPage')
    await page.locator('[data-row=A101] [data-action=detailshow0]').nth(2).click()
    await page.getByRole('button', { name: '9:00-10:00 空闲' }).click()
    await app.tap('toNewPianoRoomApply')
    await app.isOn('PianoRoomApply')
    await app.fill({ useReason: `${student}练琴` })
    await app.tap('submit')
    await app.sees('提交琴房申请成功')
    await app.leave('PianoRoomOrder')
    await app.signOut()
  }

  await app.signIn('T1002')
  await app.open('琴房预定')
  await page.getByText('S2004练琴').click()
  await app.tap('detailshow2')
  await app.fill({ proc_result: '通过' })
  await app.tap('publicCall')
  await app.hasLeft('PianoRoomApproval')
  await app.leave('ToExamineDetails')
  await expect(page.locator('[data-action=detailshow1]', { hasText: 'S2005练琴' })).toContainText('拒绝')

  await app.tap('toTargetPage')
  await page.locator('[data-row=A101] [data-action=detailshow0]').nth(2).click()
  await expect(page.locator('[data-row="9:00-10:00"]')).toContainText('已预订')
})

test('a teacher books piano hours without approval, up to three a day', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.open('琴房预定')
  const choose = async (hour: string) => {
    await app.tap('toTargetPage')
    await page.locator('[data-row=A101] [data-action=detailshow0]').nth(2).click()
    await page.getByRole('button', { name: `${hour} 空闲` }).click()
    await app.tap('toNewPianoRoomApply')
  }
  for (const hour of ['14:00-15:00', '15:00-16:00', '16:00-17:00']) {
    await choose(hour)
    await app.isOn('PianoRoomApply')
    await app.tap('submit')
    await app.hasLeft('PianoRoomApply')
  }
  await choose('17:00-18:00')
  await app.sees('预定和申请总时长不能超过3小时！')
})

test("a teacher's search finds the hours that anybody has booked, not the free ones", async ({
  app,
  page,
}) => {
  await app.signIn('T1001')
  await app.open('琴房预定')
  await page.getByText('我的预定').click()
  await app.tap('showSearchForm')
  await app.tap('searchloadPianoRoomApplyListData2')
  await expect(page.locator('[data-action=detailshow2]')).toHaveText([/陈思雨/])
})

test('if the response to an approval is lost, the piano hour is booked when the piano screen opens again', async ({
  app,
  page,
  school,
}) => {
  await app.signIn('T1002')
  await app.open('琴房预定')
  await page.getByText('准备迎新晚会').click()
  await app.tap('detailshow2')
  await app.fill({ proc_result: '通过' })
  await school.silence('approval', { isServed: true })
  await school.silence('srv_tch_piano_room_apply_money_select')
  await app.tap('publicCall')
  await app.sees('没有收到答复，请返回查看审批是否已经生效')
  await expect(page.getByText('正在提交')).toBeHidden()

  await app.start()
  await app.open('琴房预定')
  const isOfApplicant = (row: Row) => [row.apply_person, row.person_no].includes('S2001')
  for (const table of ['srv_tch_piano_reserve_time_unit_info', 'srv_tch_piano_room_use_record'])
    await expect.poll(async () => (await school.stored(table)).filter(isOfApplicant).length).toBe(1)
  expect(await school.requests('approval?service=undefined')).toHaveLength(1)
})
