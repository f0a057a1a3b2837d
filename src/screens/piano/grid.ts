import type { RowOf, Value } from '../../backend/tables'
import { free } from './piano'

/** Whether a room has a free hour on one day. */
export type RoomDay = RowOf<'srv_tch_piano_reserve_time_unit_info_detail_group'>

export interface GridRoom {
  pianoNo: Value
  pianoName: Value
  isPro: Value
  days: { useDate: string; state: Value }[]
}

/** Returns one entry per room, with the name and the approval rule from its first row. A day without a row is free. */
export function gridOf(roomDays: RoomDay[], days: string[]): GridRoom[] {
  const rooms = new Map<Value, GridRoom>()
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
