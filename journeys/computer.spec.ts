import { resolve } from 'node:path'
import { expect, test, type App, type Row } from './fixtures'

test.use({ viewport: { width: 1440, height: 900 }, isMobile: false, hasTouch: false })

test('on a computer, the app is as wide as a phone, and a menu opens inside it', async ({ app }) => {
  await app.signIn('T1001')
  await isInside(app, 'ion-header')
  await app.tap('themeInfoList')
  await app.tap('popOverMenu')
  await isInside(app, 'ion-popover ion-item')
  await app.openScreen('GoodsDetail', { goods_code: 'G0001' })
  await isInside(app, '[role=tablist]')
})

test('on a computer, a double click on a choice does not pick the one above it, and the place is free again', async ({
  app,
  page,
}) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await app.signIn('T1001')
  await app.openScreen('repairApplyAdd')
  await page.evaluate(() => void (performance.now = () => 0)) // so that the 3 s after which any cover ends never pass
  await app.chooseByDoubleTap('repair_type', '基础设施报修')
  await expect(page.locator('html > div')).toHaveCount(0)
})

// On a phone it is upright, because people turn the phone to sign.
test('on a computer, the signature pad is wider than high', async ({ app, page }) => {
  await app.signIn('T1002')
  await app.openScreen('ApprovalPage', { important_check_sign: true })
  await app.fill({ proc_result: '通过' })
  await app.tap('publicCall')
  const pad = page.locator('canvas')
  await expect(pad).toBeVisible()
  const { width, height } = (await pad.boundingBox())!
  expect(width).toBeGreaterThan(height)
})

test('on a computer, a message with a long text is as wide as on a phone', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.openScreen('WxDetail')
  await app.tap('confirm')
  const message = page.locator('ion-alert .alert-wrapper')
  await expect(message).toBeVisible()
  expect((await message.boundingBox())!.width).toBe(280)
})

test('on a computer, a file dropped beside a field does not open, and text can be dragged into the field', async ({
  app,
  page,
}) => {
  await app.signIn('T1001')
  await app.openScreen('repairApplyAdd')
  const field = page.locator('[data-field$=repair_location] input')
  const { x, y } = (await field.boundingBox())!
  const mouse = await page.context().newCDPSession(page)
  const drop = async (x: number, y: number, dragged: { files?: string[]; items: Row[] }) => {
    const data = { ...dragged, dragOperationsMask: 1 } as never
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await mouse.send('Input.dispatchDragEvent', { type, x, y, data })
  }
  await drop(x - 50, y, { files: [resolve('public/assets/img/icon-logo.png')], items: [] })
  await drop(x + 9, y + 9, { items: [{ mimeType: 'text/plain', data: '3号楼' }] })
  await expect(field).toHaveValue('3号楼')
  await page.waitForTimeout(500) // Chromium opens the file in a new tab, other browsers in place of the app
  expect(page.context().pages()).toHaveLength(1)
})

async function isInside({ page }: App, selector: string) {
  const part = page.locator(selector).filter({ visible: true }).last()
  await expect(part).toBeVisible()
  const { x, width } = (await part.boundingBox())!
  const beside = (1440 - 430) / 2
  expect(x, selector).toBeGreaterThanOrEqual(beside)
  expect(x + width, selector).toBeLessThanOrEqual(1440 - beside)
}
