import { expect, it, vi } from 'vitest'
import type { Push, PushExtras } from '../device/device'
import { fakeApp, settled } from '../testing/fakeApp'
import { handlePush, screenFor, startPush } from './pushRouting'
import { registry } from './registry'
import { ring } from './ring'

vi.mock('./ring', () => ({ ring: vi.fn() }))

it.each([
  [{ type: 'news', id: '42' }, ['NoteDetailPage', { id: '42', category: '新闻' }]],
  [{ type: 'anns', id: '42' }, ['NoteDetailPage', { id: '42', category: '公告' }]],
  [{ type: 'notice', id: '42' }, ['NoticeDetailPage', { id: '42', category: '通知' }]],
  [{ type: 'o2o', opt: 'deliver', order_code: 'O1' }, ['orderBasicDetail', { order_code: 'O1' }]],
  [{ type: 'o2o', opt: 'unknown' }, undefined],
  [{ type: 'wallet', opt: 'balance' }, ['WalletIndexPage']],
  [{ type: 'wallet' }, undefined],
  [{ type: 'pke', opt: 'balance' }, undefined],
  [{ type: 'biz', opt: 'mystart' }, ['workManageList']],
  [{ type: 'biz', opt: 'reply' }, undefined],
  [{ 'cn.jpush.android.ALERT': '停水通知' }, ['NoticeCommonDetailPage', { content: '停水通知' }]],
])('a tap on the notification %j opens the screen %j', (extras, target) => {
  expect(screenFor(extras)?.filter(Boolean)).toEqual(target)
  if (target) expect([...registry.keys()]).toContain(target[0])
})

it.each([
  ['opens its screen', { login_pwd: 'x' }, 1],
  ['opens nothing above the login screen, which still has the name of the last user', {}, 0],
])('a tapped notification %s', async (_, stored, opened) => {
  const push = { onTapped: (react: (extras: PushExtras) => void) => react({ type: 'news', id: '42' }) }
  const { app, seen } = fakeApp({ stored, device: { push } })
  handlePush(app)
  await settled()
  expect(seen).toHaveLength(opened)
})

it.each([
  [{ type: 'o2o', opt: 'deliver' }, 1],
  [{ type: 'o2o', opt: 'pack' }, 0],
  [undefined, 0],
])('receiving the notification %j rings %i times and opens no screen', async (extras, times) => {
  vi.mocked(ring).mockClear()
  const { app, seen } = fakeApp({ device: { push: { onReceived: (react) => react(extras) } } })
  handlePush(app)
  await settled()
  expect(ring).toHaveBeenCalledTimes(times)
  expect(seen).toEqual([])
})

it.each<[string, Partial<Push>, string]>([
  ['is replaced only after login', { registrationId: async () => 'new' }, 'new'],
  ['stays if the new one is empty', { registrationId: async () => '' }, 'old'],
  ['stays if the push service fails', { start: () => Promise.reject(new Error('offline')) }, 'old'],
])('the stored registration id %s', async (_, push, id) => {
  const { app, kept } = fakeApp({ stored: { userPushChannelid: 'old' }, device: { push } })
  startPush(app)
  await settled()
  expect(kept.userPushChannelid).toBe('old') // nobody has signed in yet
  app.events.publish('menu_settled')
  await settled()
  expect(kept.userPushChannelid).toBe(id)
})
