declare module '../../backend/tables' {
  interface Tables {
    srv_public_calendar_crs_time_setting: 'begin_time' | 'end_time' | 'section_no'
  }
}

export {}
