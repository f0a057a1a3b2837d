import { expect, it } from 'vitest'
import type { Api } from './api'
import type { Stored } from './stored'
import { UserService } from './users'

it('takes nobody else for a user whose account lacks an identity number', async () => {
  const stored = { get: async () => undefined, set: async () => {} }
  const api = {
    post: async () => ({ data: [{ uid: '1001', user_type: '1' }] }),
    select: async () => ({ data: [{ person_name: '别人' }] }), // a condition without a value holds for all
  }
  const users = new UserService(api as unknown as Api, stored as unknown as Stored)
  await users.load()
  expect(users.userBasics).toEqual({})
})

it.each([
  ['1001', '张三'], // his own number, as the phone keeps it
  ['2002', undefined],
])('takes the student row of %s for the own one only when it is', async (uid, expected) => {
  const api = { select: async () => ({ data: [{ person_name: '张三' }] }) }
  const users = new UserService(api as unknown as Api, {} as Stored)
  users.user = { uid: 1001 as never }
  await users.loadUserStuInfo(uid)
  expect(users.userStuInfo?.person_name).toBe(expected)
})
