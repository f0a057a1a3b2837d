import type { Row } from '../../backend/records'
import { free } from './piano'

export interface GridRoom {
  pianoNo: string
  pianoName: string
  isPro: string
  days: { useDate: string; state: string }[]
}

/** One entry for each room. Its first row gives name and approval mark; a day without a row is free. */
export function gridOf(roomDays: Row[], days: string[]): GridRoom[] {
  const rooms = new Map<string, GridRoom>()
  for (const { piano_no, piano_name, is_pro, use_date, o_state } of roomDays) {
    const room = rooms.get(piano_no) ?? {
      pianoNo: piano_no,
      pianoName: piano_name,
      isPro: is_pro,
      days: days.map((useDate) => ({ useDate, state: free })),
    }
    rooms.set(piano_no, room)
    for (const day of room.days) if (day.useDate === use_date) day.state = o_state
  }
  return [...rooms.values()]
}
