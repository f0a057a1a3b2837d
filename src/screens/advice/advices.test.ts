import { expect, it } from 'vitest'
import type { Services } from '../../backend/services'
import type { BasePage } from '../../runtime/BasePage'
import { NavParams } from '../../ui/Screen'
import { adviceApplyQueryAdd } from './advices'

const canteen = { box_id: 'B3', advice_box_name: '食堂意见箱' }

it.each([
  ['from a box', canteen, 'B3', '食堂意见箱'],
  ['by a new student', { ...canteen, adviceType: 'welcome' }, 'YJX201807230002', '线上迎新'],
  ['from the menu', { previousPage: {} }, undefined, undefined],
])('an advice written %s goes into its box', (_, params, number, name) => {
  const app = { users: { user: {} } } as unknown as Services
  const screen: BasePage = new adviceApplyQueryAdd(app, new NavParams(params))
  screen.ionViewDidLoad()
  const { box_id } = screen.fieldMap
  expect([box_id!.value, box_id!.getDispValue()]).toEqual([number, name])
})
