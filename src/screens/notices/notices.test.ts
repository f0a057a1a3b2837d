import { describe, expect, it } from 'vitest'
import { EventBus } from '../../backend/events'
import type { Query, Response, Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { Stored } from '../../backend/stored'
import { fakeStore } from '../../device/fakeStore'
import { NavParams } from '../../ui/Screen'
import { getContent } from './notice'
import { NoticeDetailPage } from './NoticeDetailPage'
import { NoticeListPage } from './NoticeListPage'

/** A phone with texts in its store, and a school that answers as the test says. */
function phone(kept: Record<string, string>, answer: (query: Query) => Response | Row | undefined) {
  const store = fakeStore({ ...kept })
  const asked: Query[] = []
  const told: string[] = []
  const events = new EventBus()
  for (const name of ['toNotice', 'noNotice', 'notice_detail_tolist'] as const) {
    events.subscribe(name, () => told.push(name))
  }
  const api = {
    post: async (query: Query) => {
      asked.push(query)
      return answer(query)
    },
    presentToast: (text: string) => told.push(text),
  }
  const app = { api, events, stored: new Stored({ storage: store, secrets: store }) }
  return { app: app as unknown as Services, asked, told }
}

const settled = () => new Promise((resolve) => setTimeout(resolve))

describe('the notice tab', () => {
  const before = { notice_noread_list: '[{"id":1}]', notice_Yesread_list: '[{"id":2}]' }

  it.each<[string, Response | undefined, number[], number[], string[]]>([
    ['no answer', undefined, [1], [2], []],
    ['a refusal', { state: 'FAILURE', resultMessage: '请重新登录' }, [1], [2], []],
    ['nothing new', { state: 'SUCCESS', data: [] }, [], [2], ['noNotice']],
    ['news', { state: 'SUCCESS', data: [{ id: 7 }] }, [7], [7], ['toNotice']],
  ])('with %s, shows and says what it knows', async (_, answer, unread, read, events) => {
    const { app, told } = phone(before, () => answer)
    const screen = new NoticeListPage(app)
    await screen.ionViewDidLoad()
    const ids = (segment: '未读' | '已读') => screen.lists[segment].rows.map((row) => row.id)
    expect([ids('未读'), ids('已读'), told]).toEqual([unread, read, events])
  })
})

describe('a notice', () => {
  const open = async (notice: Row, receiver: Row, signed: Row = {}, login_name = 'T1001') => {
    const answers: Record<string, Row> = {
      srv_mynotice_send_select: { data: [notice] },
      srv_sys_public_receive_user_select: receiver,
      srv_sys_public_receive_user: signed,
    }
    const { app, asked, told } = phone({ login_name }, ({ serviceName }) => answers[serviceName!])
    const screen = new NoticeDetailPage(app, new NavParams({ id: 5 }))
    screen.ionViewDidLoad()
    await settled()
    return { screen, asked, told }
  }

  it.each([
    [{ is_receipt: '需要' }, {}, true],
    [{ is_receipt: '不需要' }, {}, false],
    [{ is_receipt: '需要' }, { biz_status: '已签收' }, false],
    [{ is_receipt: '需要', biz_status: '已签收' }, {}, false],
  ])('%j, delivered as %j, can be signed off: %s', async (notice, receiver, expected) => {
    expect((await open(notice, receiver)).screen.btnIsShow).toBe(expected)
  })

  it.each([
    [{ state: 'SUCCESS', resultCode: 'SUCCESS' }, false, ['签收成功', 'notice_detail_tolist']],
    [{ state: 'SUCCESS' }, true, ['签收失败，请重试或者联系管理员!']],
  ])('signed off with the answer %j, keeps its button: %s', async (signed, isShown, expected) => {
    const { screen, told } = await open({ is_receipt: '需要' }, {}, signed)
    await screen.receipt()
    expect([screen.btnIsShow, told]).toEqual([isShown, expected])
  })

  it('changes no delivery once nobody is signed in', async () => {
    const { screen, asked } = await open({ is_receipt: '需要' }, {}, {}, '')
    await screen.receipt()
    expect(asked.map(({ serviceName }) => serviceName)).toEqual(['srv_mynotice_send_select'])
  })
})

it.each([
  ['<p>放假<b>通知</b></p>', '放假通知'],
  ['字'.repeat(25), '字'.repeat(25)],
  [`<p>${'字'.repeat(30)}</p>`, `${'字'.repeat(25)}...`],
  [undefined, ''],
])('a title %s is listed as "%s"', (title, expected) => expect(getContent({ id: 1, title })).toBe(expected))
