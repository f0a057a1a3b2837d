import { afterAll, expect, it, vi } from 'vitest'
import { schools } from './schools'

vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23, 50) })
afterAll(() => void vi.useRealTimers())
const lastYears = await import('./school')
vi.setSystemTime(new Date(2027, 0, 1, 9, 0))
vi.resetModules()
const todays = await import('./school')

/** Returns all rows, without the functions in menu entries, which differ after each import. */
function rowsOf({ School }: typeof todays) {
  const { store } = new School(schools[0])
  const tables = Object.keys(store.counts).map((table) => [table, store.rows(table)])
  return JSON.parse(JSON.stringify(Object.fromEntries(tables)))
}

it('dates the seed rows by the day on which the school is opened, not by the start of the server', () => {
  expect(rowsOf(lastYears)).toEqual(rowsOf(todays))
})
