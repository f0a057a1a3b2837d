import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

async function walk(page: Page, ...texts: (string | RegExp)[]) {
  for (const text of texts) {
    const screen = page.locator('[data-screen]').filter({ visible: true }).last()
    await screen.getByText(text, { exact: true }).filter({ visible: true }).first().click()
  }
}

test('a teacher searches the address book and corrects their own entry', async ({ app, page, school }) => {
  await app.signIn()
  await app.open('通讯录')
  await app.isOn('AddressListPage')
  await walk(page, '行政部门', '后勤处', '李四')
  await app.sees('李四/后勤处', '88881002')
  await app.leave('AddressDetailPage')

  await walk(page, '学生通讯录', '信息工程系')
  await expect(page.getByText(/级学生/)).toHaveCount(3)
  await walk(page, /级学生/, '软件技术1班', '张三')
  await app.sees('13800002001')
  await app.leave('AddressDetailPage')

  await app.tap('allpush')
  await app.fill({ keyword: '0002004' })
  await page.locator('[data-action=onItemSelect]', { hasText: '陈思雨' }).click()
  await app.sees('13800002004')
  await app.hasLeft('AddressSearchAutodlgPage')
  await app.leave('AddressDetailPage')

  await app.tap('onUpdateUserClick')
  await expect(page.locator('[data-field=phone_no] input')).toHaveValue('88881001')
  await app.fill({ phone_no: '66661001' })
  await app.tap('subUpdate')
  await app.sees('修改成功')
  expect(await school.hears('commonUpdate?service=srv_oa_pubinfo_addrbook_info')).toMatchObject({
    data: [{ email: 't1001@campus.example', cellphone_no: '13800000001', phone_no: '66661001' }],
    condition: [{ colName: 'person_id', ruleType: 'eq', value: '1001' }],
  })
})

test('a teacher reads office information, accepts one task and returns another', async ({ app, page }) => {
  await app.signIn()
  await app.openScreen('AddressdListPage')
  await walk(page, '行政部门', '后勤处')
  await app.sees('维修科', '负责人:李四', '后勤处为全校师生服务')
  await app.leave('AddressdListPage')

  await app.openScreen('officeGuideType')
  await app.sees('教务服务')
  await page.getByText('教务服务').click()
  await page.getByText('补办学生证').click()
  await app.sees('填写《补办学生证申请表》')

  await app.openScreen('taskMgmtList')
  await app.tap('toApprovedByMe')
  for (const [task, action] of Object.entries({
    机房寒假安全检查: 'apply',
    整理年度设备台账: 'rejectionTask',
  })) {
    await app.cards(task).click()
    await app.tap(action)
    await app.answer('确定')
    await app.hasLeft('taskMgmtDetail')
  }
  await expect(app.cards('机房寒假安全检查')).toContainText('执行中')
  await expect(page.getByText('整理年度设备台账')).toHaveCount(0)
})

test('a detail screen says "no data" if its record no longer exists', async ({ app }) => {
  await app.signIn()
  for (const screen of [
    'NoticeDetailPage',
    'OfficialDetail',
    'officeGuideQueryDetail',
    'AddressDetailPage',
  ]) {
    await app.openScreen(screen, { id: 999, uid: '999' })
    await app.sees('没有数据')
    await app.leave(screen)
  }
})

test('an approved notice reaches a student, who sends an emergency call', async ({ app, page, school }) => {
  await app.signIn()
  await app.openScreen('noticeSendAdd')
  await app.fill({ title: '请来信息中心领卡' })
  await page.locator('[data-field$=".addressee"] [data-action]').click()
  await page.locator('[data-screen=FinderListPage]').getByText('张三').click()
  await app.tap('onOk')
  await app.hasLeft('FinderListPage')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  const { data } = await school.hears('startProc?service=srv_oa_pubinfo_notice_send')
  expect(data).toMatchObject({ addressee: expect.stringContaining('S2001') })
  expect(data).not.toHaveProperty('proc_state')
  await app.signOut()

  await app.signIn('T1002')
  await app.openScreen('noticeSendList')
  await page.locator('[data-screen=noticeSendList] article', { hasText: '请来信息中心领卡' }).click()
  await app.tap('approveLink')
  await app.isOn('ApprovalPage')
  await app.fill({ proc_result: '通过', remark: '同意' })
  await app.tap('publicCall')
  await app.hasLeft('ApprovalPage')
  await app.signOut()

  await app.signIn('S2001')
  await app.tap('NoticeListPage')
  await app.sees('请来信息中心领卡')
  await app.open('一键求救')
  await app.sees('88880120')
  await app.tap('change')
  await app.answer('确认')
  await app.sees('求助成功', '呼叫')
  expect((await school.hears('commonAdd?service=srv_oa_emergency_online_help_record')).data).toEqual([
    { help_srv_id: 3, help_srv_name: '校医院急诊', remark: 'S2001进行了求助' },
  ])
})
