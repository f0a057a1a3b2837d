import { expect, test } from './fixtures'

test.use({ schoolNumber: 'TAVRO' })

test('payslips load page by page, and the group payslips can be searched', async ({ app, page }) => {
  await app.signIn('T1004')
  await app.open('我的薪资')
  const payslips = page.locator('[data-action=onPushDetail]')
  await expect(payslips).toHaveCount(10)
  await payslips.last().hover()
  await page.mouse.wheel(0, 600)
  await expect(payslips).toHaveCount(14)
  await payslips.first().click()
  await expect(page.locator('[data-field=gz25]')).toHaveText(/实发合计:\s*5845\.50/)
  const paper = (await page.pdf()).toString('latin1')
  expect(paper.match(/\/Type \/Page\b/g)!.length, 'pages on paper').toBeGreaterThan(1)
  await app.leave('SalaryDetailPage')
  await app.leave('SalaryListPage')
  await app.leave('MoreTabList')

  await app.open('集团薪资')
  await app.tap('filter')
  await app.fill({ identity_no: '990101198206151013' })
  await app.tap('reload')
  await expect(page.locator('article h2')).toHaveText(['王老师', '王老师', '王老师'])
  await page.locator('article').first().click()
  await expect(page.locator('[data-field="fields.gz25"]')).toHaveText(/实发合计\s*5408\.5$/)
})
