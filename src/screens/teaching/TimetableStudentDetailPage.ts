import { eq, isAnswered, reading } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'

/** The courses that the student takes in one term. */
export class TimetableStudentDetailPage extends Screen {
  mydata: (RowOf<'srv_tch_semester_class_schedule'> & { isshow: boolean })[] = []

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.load())
  }

  private async load() {
    const user_number = (await this.app.users.getSysUserInfo())?.user_number
    if (!user_number) return false
    // Year and term travel without a value when the timetable didn't know its week.
    const term = (['school_year', 'school_term'] as const).map((name) =>
      eq(name, this.navParams.get(name) ?? undefined),
    )
    const answer = await this.api.select(
      reading('srv_tch_semester_class_schedule', [...term, eq('user_number', user_number)], {
        page: { pageNo: 1, rownumber: 10 },
      }),
    )
    this.mydata = (answer?.data ?? []).filter(Boolean).map((course) => ({
      ...course,
      kebiao: course.kebiao?.toString().split(';') ?? [],
      isshow: false,
    }))
    return isAnswered(answer)
  }

  expandControlFn(id: unknown) {
    for (const course of this.mydata) if (course.id === id) course.isshow = !course.isshow
  }
}
