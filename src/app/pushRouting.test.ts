import { expect, it } from 'vitest'
import { screenFor } from './pushRouting'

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
])('%j opens %j', (extras, target) => {
  expect(screenFor(extras)?.filter(Boolean)).toEqual(target)
})
