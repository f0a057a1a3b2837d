import { describe, expect, it } from 'vitest'
import type { Response, Row } from '../../backend/records'
import { fakeApp, type Setup } from '../../testing/fakeApp'
import { getContent } from './notice'
import { NoticeDetailPage } from './NoticeDetailPage'
import { NoticeListPage } from './NoticeListPage'

/** The fake app, whose `seen` also gets the notice events. */
function phone(stored: Setup['stored'], answer: Setup['answer']) {
  const fake = fakeApp({ stored, answer })
  for (const name of ['toNotice', 'noNotice', 'notice_detail_tolist'] as const) {
    fake.app.events.subscribe(name, () => fake.seen.push(name))
  }
  return fake
}

describe('the notice tab', () => {
  const before = { notice_noread_list: '[{"id":1}]', notice_Yesread_list: '[{"id":2}]' }

  it.each<[string, Response | undefined, number[], number[], string[]]>([
    ['keeps the cached notices if there is no response', undefined, [1], [2], []],
    [
      'keeps the cached notices after a refusal',
      { state: 'FAILURE', resultMessage: '请重新登录' },
      [1],
      [2],
      [],
    ],
    [
      'clears the unread notices and the badge after an empty response',
      { state: 'SUCCESS', data: [] },
      [],
      [2],
      ['noNotice'],
    ],
    ['shows new notices and the badge', { state: 'SUCCESS', data: [{ id: 7 }] }, [7], [7], ['toNotice']],
  ])('%s', async (_, answer, unread, read, events) => {
    const { app, seen } = phone(before, () => answer)
    const screen = new NoticeListPage(app)
    await screen.ionViewDidLoad()
    const ids = (segment: '未读' | '已读') => screen.lists[segment].rows.map((row) => row.id)
    expect([ids('未读'), ids('已读'), seen]).toEqual([unread, read, events])
  })
})

describe('a notice', () => {
  const open = async (notice: Row, receiver: Row, signed: Row | undefined = {}, login_name = 'T1001') => {
    const answers: Record<string, Row | undefined> = {
      srv_mynotice_send_select: { data: [notice] },
      srv_sys_public_receive_user_select: receiver,
      srv_sys_public_receive_user: signed,
    }
    const { open, asked, seen } = phone({ login_name }, answers)
    const screen = await open(NoticeDetailPage, { id: 5 })
    return { screen, asked, seen }
  }

  it.each([
    [{ is_receipt: '需要' }, {}, true],
    [{ is_receipt: '不需要' }, {}, false],
    [{ is_receipt: '需要' }, { biz_status: '已签收' }, false],
    [{ is_receipt: '需要', biz_status: '已签收' }, {}, false],
  ])('%j, delivered as %j, has the "签收" button: %s', async (notice, receiver, expected) => {
    expect((await open(notice, receiver)).screen.btnIsShow).toBe(expected)
  })

  it.each([
    [{ state: 'SUCCESS', resultCode: 'SUCCESS' }, false, ['签收成功', 'notice_detail_tolist']],
    [{ state: 'SUCCESS' }, true, ['签收失败，请重试或者联系管理员!']],
    [undefined, true, ['没有收到答复，请先查看是否已经提交']],
  ])('whose receipt gets the response %j keeps the "签收" button: %s', async (signed, isShown, expected) => {
    const { screen, seen } = await open({ is_receipt: '需要' }, {}, signed)
    await screen.receipt()
    expect([screen.btnIsShow, seen]).toEqual([isShown, expected])
  })

  it('is neither marked as read nor confirmed with "签收" after the user has signed out', async () => {
    const { screen, asked } = await open({ is_receipt: '需要' }, {}, {}, '')
    await screen.receipt()
    expect(asked.map(({ serviceName }) => serviceName)).toEqual(['srv_mynotice_send_select'])
  })
})

it.each([
  ['<p>放假<b>通知</b></p>', '放假通知'],
  ['字'.repeat(25), '字'.repeat(25)],
  [`${'字'.repeat(24)}🎉迎新`, `${'字'.repeat(24)}...`], // no half emoji
  [`<p>${'字'.repeat(30)}</p>`, `${'字'.repeat(25)}...`],
  [undefined, ''],
])('a title %s is listed as "%s"', (title, expected) => expect(getContent({ id: 1, title })).toBe(expected))
