import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Response } from '../../backend/records'
import type { Services } from '../../backend/services'
import { noAnswerToWrite } from '../../backend/writes'
import { fakeApp, rows } from '../../testing/fakeApp'
import type { PersonalPage } from './PersonalPage'
import { PersonDetailPage } from './PersonDetailPage'
import { sysUserDetailPage } from './sysUserDetailPage'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Changes the portrait while the school answers `saved`. */
async function change(Page: new (app: Services) => PersonalPage, saved?: Response, laterUser = '7') {
  const { app, sent, toasts, kept } = fakeApp({
    user: { uid: '7', photo_url: '/old.png' },
    replies: { choose: () => 0 },
    answer: {
      upload() {
        kept.user_id = laterUser
        return [{ fileurl: '/new.png' }]
      },
      userService: saved,
      userService_select: rows({ uid: '7', photo_url: '/stored.png' }),
    },
  })
  const screen = new Page(app)
  const changed = screen.addImage()
  void screen.addImage() // the second tap of a double tap
  await vi.runAllTimersAsync()
  await changed
  const asked = sent.filter(({ address }) => !address.includes('/upload')).map(({ body }) => body)
  return { asked, toasts, photo: app.users.user?.photo_url, shown: screen.userFaceImg }
}

const taken: Response = { state: 'SUCCESS' }
const refused: Response = { state: 'FAILURE', resultMessage: '图片不合规' }
const failed = '修改失败,请联系管理员!'

it.each([
  ['staff', sysUserDetailPage, taken, '修改成功', '/new.png'],
  ['staff, refused', sysUserDetailPage, refused, '图片不合规', '/old.png'],
  ['staff, refused without a message', sysUserDetailPage, { state: 'FAILURE' } as const, failed, '/old.png'],
  ['student, refused', PersonDetailPage, refused, failed, '/old.png'],
  ['student, stored without a response', PersonDetailPage, undefined, noAnswerToWrite, '/stored.png'],
])(
  'after a change, the profile shows the portrait that is stored at the school (%s)',
  async (_, Page, saved, toast, photo) => {
    const done = await change(Page, saved)
    expect(done).toMatchObject({ toasts: [toast], photo, shown: photo })
    expect(done.asked.slice(0, 1)).toEqual([
      {
        serviceName: 'userService',
        interfaceName: 'update',
        queryMethod: 'commonUpdate',
        data: [{ photo_url: '/new.png' }],
        condition: [{ colName: 'uid', ruleType: 'eq', value: '7' }],
      },
    ])
  },
)

it.each(['', '8'])(
  'saves nothing if the user has signed out during the upload (signed in now: "%s")',
  async (laterUser) => {
    expect((await change(PersonDetailPage, refused, laterUser)).asked).toEqual([])
  },
)
