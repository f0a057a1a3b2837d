import { asc, eq, reading, textOf, type Row } from '../../backend/records'
import { statusAfter, type ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'

/** The courses behind one cell of the weekly timetable. */
export class TimetableDetailPage extends Screen {
  container: Row[] = []
  status: ListStatus = 'list'

  override ionViewDidLoad() {
    void this.load()
  }

  async load() {
    const { day_of_week, cur_date, course_section, teacher_id, class_no } = this.navParams.data
    const [service, whose] = textOf(teacher_id)
      ? ['srv_tch_current_week_teacher_schedule_detail', eq('teacher_id', teacher_id)]
      : ['srv_tch_current_week_personal_schedule_detail', eq('query_class_no', class_no)]
    if (!textOf(whose.value)) return
    const cell = [
      eq('day_of_week', day_of_week),
      eq('cur_date', cur_date),
      eq('course_section', course_section),
    ]
    this.status = 'loading'
    const answer = await this.api.select(
      reading(service, [...cell, whose], { order: [asc('course_section')] }),
    )
    this.status = statusAfter(answer)
    this.container = answer?.data?.filter(Boolean) ?? []
  }
}
