import { untold, type Fact } from '../../../backend/Fact'
import { asc, eq, reading } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { Screen } from '../../../ui/screen/Screen'

/** A developer's test screen: a bar of majors, and the first students of the chosen one. */
export class LifeHomeTest extends Screen {
  /** The panel of all majors is open. */
  show = false
  active = 0
  majors = this.shows(
    () => this.api.select(reading('srv_tch_bscinfo_major_info', undefined, { order: [asc('create_time')] })),
    { tells: untold },
  )
  /** If a major has no students, those of the major before stay. */
  studentlist: Fact<RowOf<'srv_stu_student_info_basic_one'>[]> = this.shows(
    async (majors) => {
      const major_name = majors[this.active]?.major_name
      if (!major_name) return undefined
      return this.api.select(
        reading('srv_stu_student_info_basic_one', [eq('major_name', major_name)], {
          page: { pageNo: 1, rownumber: 5 },
        }),
      )
    },
    {
      after: this.majors,
      as: ({ data }) => (data?.length ? data : (this.studentlist.value ?? [])),
      tells: { silence: '', empty: '此专业暂无人员' },
    },
  )

  change() {
    this.show = !this.show
  }

  handdata(index: number) {
    this.show = false
    this.active = index
    void this.studentlist.refresh()
  }
}
