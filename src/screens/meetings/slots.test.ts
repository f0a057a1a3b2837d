import { expect, it } from 'vitest'
import { freeSlots, slots, tapSlot, timesOf } from './slots'

it.each([
  // taken slots, taps, the time that is chosen after them, the message for the last tap
  [[], [3], '09:30-10:00'],
  [[], [3, 6], '09:30-11:30'],
  [[], [6, 3], '09:30-11:30'],
  [[], [3, 6, 9], '11:00-15:00'], // across midday, which has no slots
  [[], [3, 4, 4], '10:00-10:30'],
  [[], [3, 3], '09:30-10:00', '此时间段以占用'],
  [[2], [2], undefined, '此时间段以占用'],
  [[2], [2, 1], '08:30-09:00'],
  [[2], [1, 2], '08:30-09:00', '此时间段以占用'],
  [[5], [3, 6], '09:30-10:00', '这两个区间的有占用'],
  [[7], [3, 4, 9], undefined, '这两个区间的有占用'],
  [[8], [3, 4, 8], undefined, '这两个区间的有占用'],
  [[8], [10, 11, 8], undefined, '这两个区间的有占用'],
  [[8], [10, 11, 8, 15], '17:30-18:00'], // after a refusal the selection starts again
] as [number[], number[], string?, string?][])(
  'if the slots %j are taken, taps on %j choose %s',
  (taken, tapped, booked, told) => {
    const free = slots.map((_, index) => !taken.includes(index))
    let choice: ReturnType<typeof tapSlot> = { taps: [] }
    for (const slot of tapped) choice = tapSlot(free, choice.taps, slot)
    const times = timesOf(choice.taps)
    expect(times && `${times.begin_time}-${times.end_time}`).toBe(booked)
    expect(choice.refusal).toBe(told)
  },
)

it('treats a slot as free only if its column is 0', () => {
  const row = {
    '800_830': '0',
    '830_900': 0,
    '900_930': '1',
    '930_1000': '',
    '1000_1030': null,
    '1730_1800': '0',
  }
  expect(freeSlots(row).flatMap((isFree, slot) => (isFree ? [slot] : []))).toEqual([0, 1, 15])
})
