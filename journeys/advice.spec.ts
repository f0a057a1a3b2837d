import { expect, test } from './fixtures'

test('a suggestion is stored in the suggestion box where it was written', async ({ app, page, school }) => {
  await app.signIn('S2001')
  await app.open('意见箱')
  const box = app.cards('食堂意见箱')
  await expect(box).toContainText('2')
  await box.click()
  await app.sees('二楼窗口排队太长')

  await app.tap('filter')
  await app.fill({ status: '已完成' })
  await app.tap('reload')
  await app.sees('希望增加清淡菜品')
  await expect(page.getByText('二楼窗口排队太长')).toHaveCount(0)
  await expect(page.getByText('北门路灯不亮')).toHaveCount(0) // this one is in another box
  await app.leave('adviceApplyQueryList')
  await box.click()

  await app.tap('add')
  await app.fill({ apply_name: '早餐供应到九点半', content: '第三节才有课的同学吃不上早饭。' })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await school.hears('startProc?service=srv_oa_pubinfo_advice_apply')).toMatchObject({
    data: { box_id: 'YJX201809010003', apply_name: '早餐供应到九点半' },
  })
  await app.tap('back')
  await app.sees('早餐供应到九点半')
  await app.leave('adviceApplyQueryList')
  await expect(box).toContainText('3')
})

test('replies to two suggestions are each stored once, even if the first response is lost', async ({
  app,
  school,
}) => {
  const table = 'srv_oa_pubinfo_advice_reply'
  const before = await school.stored(table)
  await app.signIn('T1002')
  await school.silence(table, { isServed: true })
  for (const advice_id of ['二楼窗口排队太长', '缴费后状态未更新']) {
    await app.open('回复意见')
    await app.fill({ advice_id, reply_content: '已处理，谢谢' })
    await app.tap('apply')
    await app.hasLeft('adviceReplyQueryAdd')
    await app.leave('MoreTabList')
  }
  const replies = (await school.stored(table)).slice(before.length)
  expect(replies.map(({ apply_name }) => apply_name)).toEqual(['二楼窗口排队太长', '缴费后状态未更新'])
})
