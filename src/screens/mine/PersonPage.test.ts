import { expect, it } from 'vitest'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { PersonPage } from './PersonPage'

it('reads the account again on each visit until it is known', async () => {
  const answers = [undefined, undefined, rows({ user_number: 'S1', real_name: '何晨', dept_name: '信息系' })]
  const { app, open, asked } = fakeApp({ answer: () => answers.shift() })
  app.users.forget()
  const tab = await open(PersonPage)
  expect([tab.userdisp, tab.account.hasFailed]).toEqual(['', true])
  for (let visit = 0; visit < 3; visit++) {
    tab.ionViewWillEnter()
    await settled()
  }
  expect([tab.userdisp, asked.length]).toEqual(['何晨/信息系', 3])
})

it("opens a student's own profile, also before the account is known", async () => {
  const { open, opened, held } = fakeApp({ user: null, answer: () => hold })
  const tab = await open(PersonPage)
  const opening = tab.personDetail()
  await settled()
  expect(opened).toEqual([])
  await held[0]!.release(rows({ uid: '1', user_number: 'S1', user_type: '2' }))
  await opening
  expect(opened).toEqual([['PersonDetailPage', undefined]])
})

it("says so if the profile can't be opened because the account can't be read", async () => {
  const { open, opened, seen } = fakeApp({ user: null, answer: () => undefined })
  await (await open(PersonPage)).personDetail()
  expect([opened, seen]).toEqual([[], ['没有收到答复，请稍候再试']])
})
