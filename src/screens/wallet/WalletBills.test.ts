import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeTill } from '../../testing/fakeTill'
import { WalletDetailListPage } from './WalletBills'

it.each([
  ['T9', { data: [{ user_number: 'T9' }] }],
  [undefined, { state: 'FAILURE' }],
])('after the login, reads bills only for a known user number: %s', async (number, userService_select) => {
  const { app, sent } = fakeTill({ school: { userService_select }, stored: { user_number: '' } })
  await new WalletDetailListPage(app).list.refresh()
  const asked = sent.flatMap(({ body }) => (body.condition ?? []) as Row[])
  expect(asked[0]?.value).toBe(number)
})
