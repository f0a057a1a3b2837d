import { expect, test } from './fixtures'

test('a user can apply for a stall for an organisation, and name a colleague as the applicant', async ({
  app,
  page,
  school,
}) => {
  await app.signIn('T1001')
  await app.open('摆摊申请')
  await app.tap('add')
  await expect(page.locator('[data-field="filters.apply_dept"] input')).toHaveValue('信息中心')
  await app.fill({
    apply_type: '组织',
    applicant: '刘芳',
    apply_dept: '教工合唱团',
    stall_location: '一食堂前广场',
    noise_effect: '是',
    traffic_block: '否',
    stall_reason: '合唱团招新',
  })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await school.hears('startProc?service=srv_oa_publicity_market_stall_apply')).toMatchObject({
    data: { apply_type: '组织', applicant: 'T1003', apply_dept: '教工合唱团' },
  })
  await app.tap('back')
  await app.sees('申请组织:教工合唱团')
})
