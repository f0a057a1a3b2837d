import { expect, it } from 'vitest'
import { fakeApp, rows } from '../../testing/fakeApp'
import { adviceApplyQueryAdd } from './advices'
import { adviceReplyQueryAdd } from './replies'

const canteen = { box_id: 'B3', advice_box_name: '食堂意见箱' }

it.each([
  ['selects the box that opened it', canteen, 'B3', '食堂意见箱'],
  [
    'selects the fixed box for new students',
    { ...canteen, adviceType: 'welcome' },
    'YJX201807230002',
    '线上迎新',
  ],
  ['selects no box if it was opened from the menu', { previousPage: {} }, undefined, undefined],
])('the advice form %s', async (_, params, number, name) => {
  const box = (await fakeApp().open(adviceApplyQueryAdd, params)).field('box_id')
  expect([box.value, box.getDispValue()]).toEqual([number, name])
})

it('finds a stored reply after a lost response, also if no advice was chosen for it', async () => {
  const replies = 'srv_oa_pubinfo_advice_reply'
  const stored: object[] = []
  const { open, seen } = fakeApp({
    answer: {
      [`${replies}_select`]: () => rows(...stored),
      [replies]: ({ data }) =>
        void stored.push({ ...[data].flat()[0], id: 7, create_time: new Date().toISOString() }),
    },
  })
  const form = await open(adviceReplyQueryAdd)
  form.field('reply_content').value = '谢谢'
  await form.onActionClick('apply')
  expect([stored.length, seen]).toEqual([1, ['提交成功', 'closed']])
})
