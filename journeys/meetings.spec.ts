import { expect, test } from './fixtures'

test('a meeting room is booked by the half hour, and the list then shows the application', async ({
  app,
  page,
  school,
}) => {
  await app.signIn('T1001')
  await app.open('会议室预定')
  await app.tap('add')
  await app.tap('nextdate')
  await page.locator('[data-row=A501] [data-action=openPage]').click()

  const slot = (time: string) => page.getByRole('button', { name: time })
  await slot('09:30-10:00').click()
  await slot('09:30-10:00').click()
  await app.sees('此时间段以占用')
  await app.answer('确定')
  await slot('11:00-11:30').click()
  await app.tap('openPage')

  await app.sees('09:30', '11:30', '王老师')
  await app.fill({ apply_name: '楼宇改造评审' })
  await school.refuse('srv_oa_meeting_room_reserve_apply', '该时间段已被预定')
  await app.tap('apply')
  await app.sees('该时间段已被预定')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await school.hears('startProc?service=srv_oa_meeting_room_reserve_apply')).toMatchObject({
    proc_name: 'proc-oa-meeting-room-reserve-apply',
    data: {
      apply_name: '楼宇改造评审',
      meeting_room_id: 'A501',
      use_date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
      begin_time_unit: '09:30',
      end_time_unit: '11:30',
      room_reserve_user: 'T1001',
      bespoke_dept: '信息中心',
    },
  })

  for (const screen of ['ProcDetailPage', 'MeetingRoomDetails', 'MeetingRoom']) {
    await app.leave(screen)
  }
  await app.sees('楼宇改造评审')
})

test('each tab of a list loads all its rows, even after another tab is complete', async ({ app, page }) => {
  await app.signIn('T1002')
  await app.open('会议室预定')
  const rows = page.locator('article')
  const scrollTo = (count: number) =>
    expect(async () => {
      await rows.last().scrollIntoViewIfNeeded()
      await expect(rows).toHaveCount(count, { timeout: 300 })
    }).toPass()

  await expect(rows).toHaveCount(10)
  await scrollTo(23)
  await app.tap('approvedByMe')
  await scrollTo(19)
})

test('a user who may not book a meeting room can still see the free rooms and every tab of the list', async ({
  app,
  page,
}) => {
  await app.signIn('S2001')
  await app.open('会议室预定')
  await app.sees('教学工作例会')
  await app.tap('mine')
  await expect(page.locator('article')).toHaveCount(0)
  await app.tap('add')
  await page.locator('[data-row=A501] [data-action=openPage]').click()
  await page.getByRole('button', { name: '08:00-08:30' }).click()
  await app.tap('openPage')
  await app.isOn('meetingroomApplyAdd')
  await app.tap('apply')
  await app.sees('您没有权限进行此操作')
})

test('a meeting can be announced again only if the first try was refused', async ({ app, page, school }) => {
  await app.signIn('T1001')
  await app.open('会议管理')
  await page.getByText('校园网改造启动会').click()
  await school.refuse('srv_oa_meeting_meeting_apply', '短信余额不足')
  await app.tap('send')
  await app.answer('确定')
  await app.sees('短信余额不足')
  await expect(page.locator('[data-screen=meetingApplyDetail]')).toHaveCount(2) // opened again above the first

  await app.tap('send')
  await app.answer('确定')
  await app.sees('会议通知已发送', '已发送')
  await expect(app.control('send')).toHaveCount(0)
  const { data, info_type } = await school.hears('commonAdd?service=srv_oa_meeting_meeting_apply')
  expect({ data, info_type }).toEqual({ data: [{ id: 1 }], info_type: 'meeting' })
})

test('a double tap leaves the alert open that it opens, and taps nothing below one that it closes', async ({
  app,
  page,
}) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await app.signIn()
  await app.openScreen('MeetingRoom')
  // Runs in the page, because on a busy machine Playwright is too slow for a double tap.
  await app.control('alertMeetingRoomInfo').evaluate(async (button: HTMLElement) => {
    button.click()
    button.click()
    while (!document.querySelector('ion-alert')?.checkVisibility()) await new Promise(requestAnimationFrame)
    document.elementFromPoint(5, 5)!.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  })
  await page.waitForTimeout(600)
  await expect(page.locator('ion-alert')).toHaveCount(1)

  const screen = page.locator('[data-screen=MeetingRoom]')
  await screen.evaluate((screen) => screen.addEventListener('click', () => screen.classList.add('tapped')))
  await app.doubleTap(page.locator('ion-alert button'))
  await expect(page.locator('ion-alert')).toHaveCount(0)
  await expect(screen).not.toContainClass('tapped')
})
