import { expect, it } from 'vitest'
import { fakeApp } from '../../testing/fakeApp'
import { adviceApplyQueryAdd } from './advices'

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
