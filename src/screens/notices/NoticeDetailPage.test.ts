import { expect, it } from 'vitest'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { NoticeDetailPage } from './NoticeDetailPage'

const listed = { id: 5, title: '停水', notice_content: '明天停水', is_receipt: '需要' }

it.each([
  ['an answer without the notice', rows(), [undefined, false]],
  ['a refusal', refusal('请重新登录'), ['明天停水', true]],
  ['no answer', undefined, ['明天停水', true]],
])("after %s, the list's copy of the body and the sign-off button are %j", async (_, answer, expected) => {
  const { open } = fakeApp({ answer: { srv_mynotice_send_select: answer } })
  const screen = await open(NoticeDetailPage, listed)
  expect([screen.notice.value?.notice_content, screen.btnIsShow]).toEqual(expected)
})
