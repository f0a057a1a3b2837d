import { expect, it } from 'vitest'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { NoticeDetailPage } from './NoticeDetailPage'

const listed = { id: 5, title: '停水', notice_content: '明天停水', is_receipt: '需要' }

it.each([
  [
    'after a response without the notice, the text from the list and the "签收" button disappear',
    rows(),
    [undefined, false],
  ],
  [
    'after a refusal, the text from the list and the "签收" button stay',
    refusal('请重新登录'),
    ['明天停水', true],
  ],
  ['without a response, the text from the list and the "签收" button stay', undefined, ['明天停水', true]],
])('%s', async (_, answer, expected) => {
  const { open } = fakeApp({ answer: { srv_mynotice_send_select: answer } })
  const screen = await open(NoticeDetailPage, listed)
  expect([screen.notice.value?.notice_content, screen.btnIsShow]).toEqual(expected)
})
