import { expect, it } from 'vitest'
import { fakeApp, hold, rows, settled } from '../testing/fakeApp'

it('does not load the record of another person if the account has no identity number', async () => {
  const { app } = fakeApp({
    user: null,
    answer: {
      userService_select: rows({ uid: '1001', user_type: '1' }),
      // The server ignores a condition without a value.
      srv_public_person_info_basic_one_select: rows({ person_name: '别人' }),
    },
  })
  await app.users.load()
  expect(app.users.userBasics).toEqual({})
})

it.each([
  ['1001', '张三'], // the server's number, stored as text
  ['2002', undefined],
])('caches the student row of user %s only if that is the signed-in user', async (uid, expected) => {
  const { app } = fakeApp({
    user: null,
    answer: {
      userService_select: rows({ uid: 1001 }),
      srv_stu_student_info_basic_one_select: rows({ person_name: '张三' }),
    },
  })
  await app.users.loadUser()
  await app.users.loadUserStuInfo(uid)
  expect(app.users.userStuInfo?.person_name).toBe(expected)
})

it('keeps the stored user name if the account row is empty', async () => {
  const { app, kept } = fakeApp({ answer: { userService_select: rows({}) } })
  await app.users.loadUser()
  expect(kept).toMatchObject({ login_name: 'T1', user_number: 'T1' })
})

it.each([
  ['9', '10', '10'],
  ['12', 10, '12'],
  [undefined, 10, '10'],
  ['12', 'tno=1', '12'],
])(
  'the stored gate counter %s and the reported one %j result in %s',
  async (acs_number_seq, qrcontent, counter) => {
    const { app, kept } = fakeApp({ stored: { acs_number_seq }, answer: () => rows({ qrcontent }) })
    await app.users.acsNumberSeq.refresh()
    expect(kept.acs_number_seq).toBe(counter)
  },
)

it('both reads return the newer account if the second one supersedes the first', async () => {
  const { app, held } = fakeApp({ user: null, answer: { userService_select: hold } })
  const both = [app.users.loadUser(), app.users.loadUser()]
  await settled()
  await held[0]!.release(rows({ uid: '1', user_number: 'S1' }))
  await held[1]!.release(rows({ uid: '1', user_number: 'S2' }))
  expect(await Promise.all(both)).toMatchObject([{ user_number: 'S2' }, { user_number: 'S2' }])
})
