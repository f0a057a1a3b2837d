import { expect, it } from 'vitest'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { NoticeDetailPage } from './NoticeDetailPage'

const listed = { id: 5, title: '停水', notice_content: '明天停水', is_receipt: '需要' }

it.each([
  [
    'a response without the notice removes the text from the list and the sign-off button',
    rows(),
    [undefined, false],
  ],
  [
    'a refusal keeps the text from the list and the sign-off button',
    refusal('请重新登录'),
    ['明天停水', true],
  ],
  ['a missing response keeps the text from the list and the sign-off button', undefined, ['明天停水', true]],
])('%s', async (_, answer, expected) => {
  const { open } = fakeApp({ answer: { srv_mynotice_send_select: answer } })
  const screen = await open(NoticeDetailPage, listed)
  expect([screen.notice.value?.notice_content, screen.btnIsShow]).toEqual(expected)
})
