import { expect, test } from './fixtures'

test.describe('at Dresk', () => {
  test.use({ schoolNumber: 'DRESK' })

  test('a document is submitted, shown in official layout and approved', async ({ app, page, school }) => {
    await app.signIn('T1001')
    await app.open('发文申请')
    await app.fill({
      title: '关于<b>元旦</b>放假的通知',
      post_office: '学院/工会',
      template_name: '联合发文',
      copy_to: '各部门',
    })
    await page.locator('[data-field="filters.addressee"] [data-action=pick]').click()
    await page.locator('[data-action=onItemSelect]', { hasText: '李四' }).click()
    const person = page.locator('[data-action=onItemSelect]', { hasText: '刘芳' })
    await person.click({ trial: true }) // the picker has opened
    const place = await person.boundingBox()
    await person.click()
    await page.locator('[data-action=removeItem]', { hasText: '李四' }).press('Enter')
    await expect(page.locator('[data-action=removeItem]')).toHaveText(/刘芳/)
    expect(await person.boundingBox()).toEqual(place) // otherwise a quick second tap would add somebody else
    await app.tap('onOk')
    await app.hasLeft('FinderListPage')
    await app.addPictures('public/assets/img/default_bg.png')
    await expect(app.control('openFile')).toBeVisible()
    await app.tap('apply')
    await app.isOn('ProcDetailPage')
    const { data } = await school.hears('startProc?service=srv_oa_elec_doc_dispatching')
    expect(data).toMatchObject({ template_name: 'MB002', file_file_no: expect.any(String) })
    expect(data).not.toHaveProperty('file_no')
    await app.signOut()

    await app.signIn('T1002')
    await app.open('我的待办')
    await app.cards('元旦').click()
    await app.isOn('dreskElecDocInfoDetail')
    await expect(app.control('openFile')).toBeVisible()
    await app.tap('officialDetailLink')
    await app.sees('工会', '关于<b>元旦</b>放假的通知', '发至： 刘芳', '抄送： 各部门')
    await app.leave('OfficialDetail')
    for (const next of ['领导审批', '完成']) {
      await app.tap('approveLink')
      await app.fill({ proc_result: '通过' })
      await app.tap('publicCall')
      await app.hasLeft('ApprovalPage')
      await expect(page.locator('[data-field="fields.proc_state"]')).toContainText(next)
    }
    await expect(app.control('approveLink')).toHaveAttribute('disabled')
  })
})
