import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { inTime, patience } from './http'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('a response that arrived while the phone was locked counts, although its time is over', async () => {
  let arrive!: (answer: string) => void
  const answer = inTime(new Promise<string>((resolve) => (arrive = resolve)), patience)
  vi.advanceTimersToNextTimer() // after a pause, the app first runs the timers that have expired meanwhile
  arrive('late')
  expect(await answer).toBe('late')
})
