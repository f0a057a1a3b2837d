import { expect, it } from 'vitest'
import { fakeApp, rows, settled } from '../testing/fakeApp'

const ask = '发现新版本,是否立即升级？'
const latest = '您已经是最新版本!'

it.each([
  ['', '1.4.6', {}, ask],
  ['', '1.4.4', {}, ask], // a downgrade is offered too
  ['', '1.4.5', {}, undefined],
  ['check', '1.4.5', {}, latest],
  ['', '1.4.6', { version_force_update: '是' }, 'AboutPage'],
  ['FORCED_UPGRADE', '1.4.6', {}, 'AboutPage'],
  ['FORCED_UPGRADE', '1.4.5', {}, undefined],
  ['check', undefined, {}, undefined],
] as const)(
  'in mode "%s", the published version %s %j leads to: %s',
  async (mode, version_name, more, outcome) => {
    const published = version_name ? [{ version_name, fileurl: '/app.apk', ...more }] : []
    const { app, seen } = fakeApp({
      answer: () => rows(...published),
      replies: { alert: [0] },
      device: { shell: { versionName: async () => '1.4.5' } },
    })
    await app.versions.detectionUpgrade(mode)
    expect(seen.flat()[0]).toBe(outcome)
  },
)

it('says nothing when the installed version cannot be read', async () => {
  const { app, seen } = fakeApp({
    answer: () => rows({ version_name: '1.4.6' }),
    device: { shell: { versionName: () => Promise.reject(new Error('no bridge')) } },
  })
  await app.versions.detectionUpgrade('check')
  expect(seen).toEqual([])
})

it('opens the upgrade screen if the school refuses a login from the installed version', async () => {
  const { app, opened } = fakeApp({
    answer: {
      qvsyslogin: { state: 'SUCCESS', resultCode: 'FORCED_UPGRADE' },
      srv_app_version_control_select: rows({ version_name: '1.4.6' }),
    },
    device: { shell: { versionName: async () => '1.4.5' } },
  })
  await app.login.login('T1', 'x', 'KESTU')
  await settled()
  expect(opened[0]?.[0]).toBe('AboutPage')
})
