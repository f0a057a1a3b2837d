import { eq, hasValue, reading } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'

type Course = RowOf<'srv_tch_semester_class_schedule'> & { isshow?: boolean }

/** The courses that the student takes in one term. */
export class TimetableStudentDetailPage extends Screen<'TimetableStudentDetailPage'> {
  mydata = new PagedList<Course>((pageNo, pages) => this.initDetailList(pageNo, pages))

  override ionViewDidLoad() {
    void this.mydata.refresh()
  }

  expandControlFn(id: unknown) {
    for (const course of this.mydata.rows) if (course.id === id) course.isshow = !course.isshow
  }

  private async initDetailList(pageNo: number, pages: number) {
    const user_number = (await this.app.users.getSysUserInfo())?.user_number
    if (!user_number) return undefined
    // Year and term are missing when the timetable didn't know its week.
    const term = (['school_year', 'school_term'] as const)
      .map((name) => eq(name, this.navParams.get(name)))
      .filter(hasValue)
    return this.api.select(
      reading('srv_tch_semester_class_schedule', [...term, eq('user_number', user_number)], {
        page: { pageNo, rownumber: 10 * pages },
      }),
    )
  }
}
