import { expect, it } from 'vitest'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { CollegeIntroduction } from './introductions'

const account = rows({ uid: '7', user_number: 'T1' })

it.each([
  [undefined, rows({ school_name: '佩莫大学' }), [], true],
  [account, undefined, ['查询学校信息异常'], true],
  [account, refusal('无权限'), ['无权限'], true],
  [account, rows(), ['系统暂无配置学校信息'], false],
])(
  'with the account response %j and the school response %j, the introduction of the college shows the toasts %j',
  async (user, school, said, hasFailed) => {
    const { open, seen } = fakeApp({
      answer: { userService_select: () => user, srv_public_school_information_table_select: () => school },
    })
    const screen = await open(CollegeIntroduction)
    expect([seen, screen.text.value?.heading ?? '', screen.text.hasFailed]).toEqual([said, '', hasFailed])
  },
)
