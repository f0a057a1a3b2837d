import { expect, test, type App } from './fixtures'

async function addLine(app: App, entry: string, values: Record<string, string>, picture?: string) {
  await app.tap('addchild')
  await app.isOn(entry)
  await app.fill(values)
  if (picture) {
    await app.addPictures(picture)
    await expect(app.control('openFile')).toBeVisible()
  }
  await app.tap('return')
  await app.hasLeft(entry)
}

async function decide(app: App, screen: string, proc_result: string) {
  await app.fill({ proc_result })
  await app.tap('publicCall')
  await app.hasLeft(screen)
}

test('expenses are deducted from a cash advance, and their approver can open the invoices', async ({
  app,
  school,
}) => {
  await app.signIn('T1001')
  await app.open('借款')
  await app.cards('接待').click() // this application was returned to the user
  await app.sees('该业务请在PC端处理')
  await app.leave('borrowMoneyDetail')
  await app.tap('add')
  await app.fill({ borrow_type: '出差', borrow_amount: '800' })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')

  await app.openScreen('expenseReportAdd')
  await app.fill({ is_borrow_money: '有', borrow_money_no: 'JK0004', expense_project_no: '招生宣传' })
  await addLine(
    app,
    'expenseReportDetAdd',
    { fin_no: '交通费', amount: '10.5' },
    'public/assets/img/goods.png',
  )
  await addLine(app, 'expenseReportDetAdd', { fin_no: '住宿费', amount: '20.25' })
  await app.sees('交通费', '住宿费', '30.75')
  await app.tap('apply')
  expect((await school.hears('startProc?service=srv_fin_expense_report')).data).toMatchObject({
    borrow_money_no: 'JK0004',
    expense_amount: 30.75,
    child_data_list: [
      { data: [{ fin_no: 'FY0001', file_url: expect.stringMatching(/^F\d+$/) }, { amount: '20.25' }] },
    ],
  })
  await app.hasLeft('expenseReportAdd')
  await app.page.evaluate(() => window.steering.closeAll())
  await app.signOut()

  await app.signIn('T1002')
  await app.open('费用报销')
  await app.cards('招生宣传').first().click()
  await app.sees('JK0004', '769.25', '金额:20.25')
  await app.cards('金额:10.5').first().click()
  await expect(app.control('openFile')).toBeVisible()
  await app.leave('expenseReportDetDetail')
  await app.tap('approveLink')
  await decide(app, 'ApprovalPage', '通过')
  await app.leave('expenseReportDetail')
  await expect(app.cards('招生宣传')).toContainText('领导审批')
})

test('a purchase application is corrected, then approved with a purchaser', async ({ app, page, school }) => {
  const approval = 'ProcUrementApplyApprovalPage'
  await app.signIn('T1001')
  await app.open('采购申请')
  await app.tap('add')
  await app.fill({ type: '耗材类' })
  for (const [apply_goods_name, predict_money] of Object.entries({
    硒鼓: '0.1',
    网线: '50',
    标签纸: '0.2',
  })) {
    const usual = { apply_count: '2', metering_unit: '盒', storage_place: '机房', requirements: '日常维护' }
    await addLine(app, 'procurementApplyListAdd', { apply_goods_name, predict_money, ...usual })
  }
  // The second tap must not delete the line that moves up.
  await page.locator('[data-action=deleteDetailList]').nth(1).dblclick({ delay: 40 })
  await expect(page.locator('[data-screen=procurementApplyAdd] article h2')).toHaveText(['硒鼓', '标签纸'])
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  await app.signOut()

  await app.signIn('T1002')
  await app.open('采购申请')
  await app.cards('预计占用金额:0.3').first().click()
  await app.sees('信息中心', '硒鼓', '申请数量:2/盒')
  await school.silence('srv_sys_proc_basics_select')
  await app.tap('approveLink')
  await app.sees('审批选项可能不全，请点击刷新')
  await app.tap('retry')
  await decide(app, approval, '返回开始')
  await app.signOut()

  await app.signIn('T1001')
  await app.open('采购申请')
  await app.cards('待提交').first().click()
  await expect(app.control('updated')).not.toHaveAttribute('aria-disabled')
  await app.fill({ telephone: '13900000001' })
  await app.tap('updated')
  await app.answer('确定')
  await app.hasLeft('procurementApplyUpdate')
  await expect(page.locator('article .badge')).toHaveText(['采购审批', '采购审批', '待提交', '完成'])
  await app.signOut()

  await app.signIn('T1002')
  await app.open('采购申请')
  await app.cards('预计占用金额:0.3').first().click()
  await app.sees('13900000001', '标签纸')
  await app.tap('approveLink')
  await app.fill({ proc_result: '通过' })
  await page.getByText('执行人').click()
  await page.locator('[data-screen=FinderListPage] input').fill('孙伟')
  await page.locator('[data-screen=FinderListPage]').getByText('孙伟').first().click()
  await app.tap('onOk')
  await app.tap('publicCall')
  await app.hasLeft(approval)
  expect((await school.hears('approval?service=undefined')).service_data).toMatchObject([
    { condition: [{ colName: 'id', value: 4 }], data: [{ purchasers: expect.stringContaining('T1005') }] },
  ])
})
