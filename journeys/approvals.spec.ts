import { expect, test } from './fixtures'
import { serveTable } from './tables'

test('an approver decides an application, and the applicant can follow it', async ({ app, page, school }) => {
  await app.signIn('T1002')
  await app.open('我的待办')
  await app.page.getByText('在线报修（张三）').click()
  await app.tap('approveLink')
  await app.tap('publicCall')
  await app.sees('审批选项必须选择!')
  await app.fill({ proc_result: '转派' })
  await expect(page.locator('[data-field=turn_over]')).toContainText('无') // this process offers no steps
  const namesakes = ['T1003', 'S2101'].map((user_number) => ({ user_number, user_disp: '刘芳' }))
  await serveTable(page, 'srv_user_disp_select', [...namesakes, { user_number: 'T1005', user_disp: '孙伟' }])
  await app.tap('pickTurnUser')
  const people = page.locator('[data-action=onItemSelect]')
  await expect(people).toHaveText([/刘芳.*T1003/, /刘芳.*S2101/, '孙伟确定'])
  await people.first().click()
  await app.hasLeft('UserSearchAutodlgPage')

  await app.fill({ proc_result: '通过', remark: '今天下午上门' })
  await school.refuse('approval', '请先联系报修人')
  await app.tap('publicCall')
  await app.sees('请先联系报修人')
  await app.control('publicCall').dblclick()
  await app.hasLeft('ApprovalPage')
  const decision = { proc_result: 'pass', remark: '今天下午上门', file_no: '' }
  const decisions = await school.requests('approval?service=undefined')
  expect(decisions.map(({ data }) => data)).toEqual([decision, decision]) // the refused one, and one more

  await app.sees('领导审批') // the screen below has reloaded the record and the right to decide
  await app.tap('approveLink')
  await app.fill({ proc_result: '不通过' })
  await app.tap('publicCall')
  await app.hasLeft('ApprovalPage')
  await expect(app.control('approveLink')).toHaveAttribute('aria-disabled', 'true')
  await app.tap('back')
  await expect(app.page.getByText('在线报修（张三）')).toHaveCount(0)
  await app.signOut()

  await app.signIn('S2001')
  await app.open('我的待办')
  await app.tap('myLaunch')
  await app.page.getByText('在线报修（张三）').click()
  await app.tap('procInfoLink')
  const steps = app.page.locator('[data-state]')
  await expect(steps).toHaveText([/提交申请/, /部门审核/, /领导审批\s*拒绝/])
  await app.tap('records')
  await app.sees('今天下午上门')
})

test('an approver chooses only once the decisions that the step allows are known', async ({ app, page }) => {
  await app.signIn('T1002')
  await app.open('我的待办')
  await page.getByText('意见（陈思雨）').click()
  const held = app.hold(/srv_sys_proc_basics/)
  await app.tap('approveLink')
  await app.tap('pickChoice')
  await page.locator('ion-loading').waitFor()
  await expect(page.locator('[data-action=tickChoice]')).toHaveCount(0)
  await (await held).continue()
  const choices = ['通过', '不通过', '返回上一步', '返回开始', '转派']
  await expect(page.locator('[data-action=tickChoice]')).toHaveText(choices)

  await page.getByRole('radio', { name: '不通过', exact: true }).dblclick()
  await expect(app.control('cancelChoice')).toHaveCount(0)
  await expect(app.control('pickChoice')).toHaveText('不通过') // not the choice above it, which slides under the finger
})

test('the work hub opens tasks, and says if something must be done on a PC', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.open('我的待办')
  await page.getByText('机房寒假安全检查').click()
  await app.tap('apply')
  await app.answer('确定')
  await app.sees('操作成功')
  await app.hasLeft('taskMgmtDetail')

  await app.tap('myLaunch')
  await page.getByText('教室申请（王老师）').first().click()
  await app.sees('该业务请在PC端处理')
})

test.describe('on a high-resolution screen', () => {
  test.use({ deviceScaleFactor: 3 })

  test('an approver signs a decision, and its record shows the signature', async ({ app, school, page }) => {
    await app.signIn('T1002')
    await app.open('我的待办')
    await page.getByText('在线报修（李娜）').click()
    // A repair needs no signature, so the test opens the form with the parameters that the seal screen uses.
    const { condition } = await school.hears('procAuthority?service=srv_to_be_done_select')
    const [{ value: proc_instance_no }] = condition as [{ value: string }]
    const params = { proc_instance_no, important_check_sign: true }
    await app.openScreen('ApprovalPage', params)

    await app.fill({ proc_result: '通过' })
    await app.tap('publicCall')
    await app.tap('postImg')
    await app.sees('您还没有签名！')
    const pad = (await page.locator('canvas').boundingBox())!
    await page.mouse.move(pad.x + 100, pad.y + 100)
    await page.mouse.down()
    await page.mouse.move(pad.x + 200, pad.y + 300, { steps: 10 })
    await page.mouse.up()
    await page.setViewportSize({ width: 844, height: 390 }) // the phone is turned to sign, and its screen turns too
    const turned = (await page.locator('canvas').boundingBox())!
    await page.mouse.move(turned.x + 60, turned.y + 150)
    await page.mouse.down()
    await page.mouse.move(turned.x + 140, turned.y + 150, { steps: 10 })
    await page.mouse.up()
    await page.route(/\/upload/, () => {}, { times: 1 }) // this upload gets no response
    await app.tap('postImg')
    await app.sees('签名中...')
    await app.goBack()
    await app.tap('postImg')
    await app.hasLeft('ApprovalPage')

    await app.tap('procInfoLink')
    await app.tap('records')
    const signature = page.locator('article img').last()
    await expect(signature).toBeVisible()
    expect(await signature.evaluate(measure)).toEqual({
      width: 300,
      height: 400,
      corner: 0,
      ink: [0, 0, 0, 255],
      inkOfTurned: [0, 0, 0, 255],
    })
  })
})

async function measure(picture: Element) {
  const answer = await fetch((picture as HTMLImageElement).src, { credentials: 'include' })
  const bitmap = await createImageBitmap(await answer.blob())
  const { width, height } = bitmap
  const drawing = new OffscreenCanvas(width, height).getContext('2d')!
  drawing.drawImage(bitmap, 0, 0)
  const inkAt = (x: number, y: number) => [...drawing.getImageData(x, y, 1, 1).data]
  return { width, height, corner: inkAt(0, 0)[3], ink: inkAt(150, 200), inkOfTurned: inkAt(150, 100) }
}
