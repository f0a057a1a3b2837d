import { defineConfig } from '@playwright/test'
import { findChromium } from './tools/prepare.js'

// Each run has a loopback address of its own, where other runs and `npm start` disturb neither its page nor its demo
// schools. A Mac has only one such address.
const { pid, platform } = process
const host = (process.env.JOURNEYS_HOST ??=
  platform === 'darwin' ? '127.0.0.1' : `127.1.${(pid >> 8) & 255}.${pid & 255}`)
const port = 4173

// The phone, the demo schools and the journeys must agree on what day it is, wherever the machine stands.
const timezoneId = 'Asia/Shanghai'
process.env.TZ = timezoneId

export default defineConfig({
  testDir: 'journeys',
  fullyParallel: true,
  workers: '50%',
  // Generous, since a busy machine is no fault. Only what fails waits so long.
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
    wait: { stdout: RegExp(`${host}:${port}`) }, // an address would be asked for through a proxy
  },
})
