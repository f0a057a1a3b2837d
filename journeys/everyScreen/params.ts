// The parameters with which the screens are opened. Most screens expect a tapped row, so they get a row with every
// column of the demo school.
import type { Row } from '../fixtures'

/** Parameters that are no column of any table. */
export const otherParams: Row = { room_id: 1, proc_name: 'proc-oa-repair-proc-repair-apply' }

/** Parameters that the opening screen builds itself and always passes, so that the opened screen may rely on them. */
export const alwaysGiven: Record<string, Row> = {
  TimetableDetailPage: { course_section: '1-2节', day_of_week: '0', cur_date: '2019-03-04' },
  PianoRoomOccupyDetails: { piano_no: 'A101', use_date: '2019-03-04' },
  PianoRoomApply: { pianoArg: { piano_no: 'A101', time_unit: '8:00-9:00' } },
  HasOrderPianoDetails: { pianoArg: { id: 1 } },
  AutodlgPage: { search: 'a function' }, // the inspector replaces this text by a function that finds no rows
  CartPayAddPopPage: { myAccount: {}, orderInfo: { app_id: 'o2o', order_amount: 12 } },
}

/** Services that are meant to be read with an empty key. */
export const keylessReads = ['srv_tch_semester_class_schedule_select', 'srv_sys_proc_basics_select']
