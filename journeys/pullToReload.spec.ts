import { findChromium } from '../tools/prepare.js'
import { expect, test } from './fixtures'

// Chromium on Android loads a page again when it is pulled down. On a computer, it does so only with this switch.
test.use({ launchOptions: { executablePath: findChromium(), args: ['--pull-to-refresh=1'] } })

test('a form keeps what was typed when its header is pulled down in a browser', async ({ app, page }) => {
  await app.signIn()
  await app.openScreen('repairApplyAdd')
  await app.fill({ repair_location: '3号楼' })
  await app.pull(20)
  await page.waitForTimeout(1000) // the page would load again a moment after the pull
  await expect(page.locator('[data-field$=repair_location] input')).toHaveValue('3号楼')
})
