declare module '../../backend/tables' {
  interface Tables {
    srv_oa_meeting_meeting_apply: 'send_status'
    srv_oa_meeting_meeting_room_use: 'room_id' | 'room_name' | 'use_date' | `${number}_${number}`
  }
}

export {}
