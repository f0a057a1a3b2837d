import { asc, eq, reading } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'

/** The classes of one major and enrolment year. */
export class DepartmentSpecialtyTimetableDetailPage extends Screen {
  classes = new PagedList((pageNo, pages) => this.initList(pageNo, pages), true)
  readonly enrollmentyear: unknown = this.navParams.get('enrollment_year')
  readonly major: unknown = this.navParams.get('major_name')

  override ionViewDidLoad() {
    void this.classes.refresh()
  }

  getClassTimetable({ class_no, class_name }: RowOf<'srv_stu_class_info_basic'>) {
    return this.api.nativeOpenPage('TimetableQueryPage', {
      class_no,
      class_name,
      enrollmentyear: this.enrollmentyear,
      major: this.major,
      request_type: 'class_list',
    })
  }

  private async initList(pageNo: number, pages: number) {
    const { enrollment_year, major_no } = this.navParams.data
    if (!enrollment_year || !major_no) return { data: [] }
    return this.api.select(
      reading(
        'srv_stu_class_info_basic',
        [eq('enrollment_year', enrollment_year), eq('major_id', major_no)],
        {
          order: [asc('major_id')],
          page: { pageNo, rownumber: 10 * pages },
        },
      ),
    )
  }
}
