import { expect, it } from 'vitest'
import { badgeLooks } from './work'

it.each([
  ['待处理', '', ['init']],
  ['转派', '特急', ['reject', 'default']],
  ['通过', '平件', ['success']],
  ['已阅', undefined, []],
])(
  'the badge of a work item with state "%s" and urgency "%s" has the styles %j',
  (proc_status, pri_level, looks) => {
    expect(badgeLooks({ proc_status, pri_level })).toEqual(looks)
  },
)
