import { expect, it } from 'vitest'
import { fakeApp, rows, settled } from '../../testing/fakeApp'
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
