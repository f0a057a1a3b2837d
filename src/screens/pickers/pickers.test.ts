import { expect, it } from 'vitest'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { UserSearchAutodlgPage } from './pickers'

const found = rows({ user_number: 'T2' })

it.each([
  ['finds nobody empties the list', rows(), { value: [], hasFailed: false }],
  [
    'is refused keeps the old rows and reports the failure',
    refusal('请重新登录'),
    { value: found.data, hasFailed: true },
  ],
  [
    'gets no response keeps the old rows and reports the failure',
    undefined,
    { value: found.data, hasFailed: true },
  ],
])('a search that %s', async (_, answer, expected) => {
  const answers = [found, answer]
  const { search } = await fakeApp({ answer: () => answers.shift() }).open(UserSearchAutodlgPage)
  await search.found.refresh()
  search.keyword = '王'
  await search.found.refresh()
  expect(search.found).toMatchObject(expected)
})

it('a search finds a name that was typed or pasted with a blank at its end', async () => {
  const { open, asked } = fakeApp({ answer: () => found })
  const { search } = await open(UserSearchAutodlgPage)
  search.keyword = 'Maria '
  await search.found.refresh()
  expect(asked.at(-1)!.condition).toMatchObject([{ value: 'Maria' }])
})
