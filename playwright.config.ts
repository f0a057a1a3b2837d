import { defineConfig } from '@playwright/test'
import { findChromium } from './tools/prepare.js'

// Each run has its own loopback address, so that it shares neither its page nor its demo schools with other runs or
// `npm start`. A Mac has only one such address.
const { pid, platform } = process
const host = (process.env.JOURNEYS_HOST ??=
  platform === 'darwin' ? '127.0.0.1' : `127.1.${(pid >> 8) & 255}.${pid & 255}`)
const port = 4173

// The browser, the demo schools and the journeys must use the same time zone, so that they agree on the date.
const timezoneId = 'Asia/Shanghai'
process.env.TZ = timezoneId

export default defineConfig({
  testDir: 'journeys',
  fullyParallel: true,
  workers: '50%',
  // Long timeouts, so that no test fails because the machine is busy. Only a failing test waits for them.
  timeout: 180_000,
  expect: { timeout: 20_000 },
  forbidOnly: !!process.env.CI,
  reporter: [['list'], ...(process.env.PLAYWRIGHT_JSON_OUTPUT_NAME ? [['json'] as const] : [])],
  use: {
    baseURL: `http://${host}:${port}`,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    contextOptions: { reducedMotion: 'reduce' },
    timezoneId,
    actionTimeout: 20_000,
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
  webServer: {
    command: `npx vite preview --host ${host} --port ${port} --strictPort --bypass-lock`,
    wait: { stdout: RegExp(`${host}:${port}`) }, // not `url`, which Playwright may request through a proxy
  },
})
