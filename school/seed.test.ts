import { afterAll, expect, it, vi } from 'vitest'
import { schools } from './schools'

vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23, 50) })
afterAll(() => void vi.useRealTimers())
const lastYears = await import('./school')
vi.setSystemTime(new Date(2027, 0, 1, 9, 0))
vi.resetModules()
const todays = await import('./school')

/** Without the functions in menu entries, which are others after each load. */
function rowsOf({ School }: typeof todays) {
  const { store } = new School(schools[0])
  const tables = Object.keys(store.counts).map((table) => [table, store.rows(table)])
  return JSON.parse(JSON.stringify(Object.fromEntries(tables)))
}

it('dates its rows on the day it opens, however long the server has run', () => {
  expect(rowsOf(lastYears)).toEqual(rowsOf(todays))
})
