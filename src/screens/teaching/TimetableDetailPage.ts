import { asc, eq, reading, textOf } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** The courses in one cell of the weekly timetable. */
export class TimetableDetailPage extends Screen<'TimetableDetailPage'> {
  courses = this.shows(async () => {
    const { day_of_week, cur_date, course_section, teacher_id, class_no } = this.navParams.data
    const [service, whose] = textOf(teacher_id)
      ? (['srv_tch_current_week_teacher_schedule_detail', eq('teacher_id', teacher_id)] as const)
      : (['srv_tch_current_week_personal_schedule_detail', eq('query_class_no', class_no)] as const)
    const cell = [
      eq('day_of_week', day_of_week),
      eq('cur_date', cur_date),
      eq('course_section', course_section),
    ]
    return this.api.select(reading(service, [...cell, whose], { order: [asc('course_section')] }))
  })
}
