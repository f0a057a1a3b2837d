import { expect, it } from 'vitest'
import { fakeApp } from '../../testing/fakeApp'
import { adviceApplyQueryAdd } from './advices'

const canteen = { box_id: 'B3', advice_box_name: '食堂意见箱' }

it.each([
  ['from a box', canteen, 'B3', '食堂意见箱'],
  ['by a new student', { ...canteen, adviceType: 'welcome' }, 'YJX201807230002', '线上迎新'],
  ['from the menu', { previousPage: {} }, undefined, undefined],
])('an advice written %s goes into its box', async (_, params, number, name) => {
  const box = (await fakeApp().open(adviceApplyQueryAdd, params)).field('box_id')
  expect([box.value, box.getDispValue()]).toEqual([number, name])
})
