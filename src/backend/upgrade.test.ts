import { expect, it, vi } from 'vitest'
import type { Device } from '../device/device'
import type { Api } from './api'
import type { Stage } from './stage'
import { NativeService } from './upgrade'

const ask = '发现新版本,是否立即升级？'
const latest = '您已经是最新版本!'

it.each([
  ['', '1.4.6', {}, ask],
  ['', '1.4.4', {}, ask], // a school may go back
  ['', '1.4.5', {}, undefined],
  ['check', '1.4.5', {}, latest],
  ['', '1.4.6', { version_force_update: '是' }, 'AboutPage'],
  ['FORCED_UPGRADE', '1.4.6', {}, 'AboutPage'],
  ['FORCED_UPGRADE', '1.4.5', {}, undefined],
  ['check', undefined, {}, undefined],
] as const)('mode "%s", published %s %j: %s', async (mode, version_name, more, outcome) => {
  const seen = vi.fn()
  const api = {
    postVersion: async () => ({ data: version_name ? [{ version_name, fileurl: '/app.apk', ...more }] : [] }),
    presentToast: seen,
    alertTips: async ({ message }: { message: string }) => void seen(message),
  }
  const device = { platform: 'android', shell: { versionName: async () => '1.4.5' } }
  const stage = { setRoot: seen }
  const versions = new NativeService(api as unknown as Api, device as Device, stage as unknown as Stage)
  await versions.detectionUpgrade(mode)
  expect(seen.mock.lastCall?.[0]).toBe(outcome)
})
