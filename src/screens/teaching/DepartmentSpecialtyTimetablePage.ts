import {
  asc,
  eq,
  reading,
  type ConditionOf,
  type MoreOfRead,
  type Response,
  type Row,
} from '../../backend/records'
import type { Fact } from '../../backend/Fact'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'

/** The classes of a department and enrolment year. */
type Total = RowOf<'srv_tch_timetable_dept'>
type Major = RowOf<'srv_tch_bscinfo_major_info'>

/** The way from an enrolment year over a department to a major, whose classes have timetables. */
export class DepartmentSpecialtyTimetablePage extends Screen {
  currentItems: Fact<Total[]> = this.shows(() => {
    const year = new Date().getFullYear()
    return this.readDepartments(
      { colName: 'enrollment_year', ruleType: 'between', value: [year - 3, year] },
      [
        { colName: 'total_number', type: 'sum' },
        { colName: 'enrollment_year', type: 'by' },
      ],
    )
  })
  currentDepts: Total[] = []
  currentMajors: Major[] = []
  currentEnrollmentYear?: unknown = undefined
  currentDeptNumber?: unknown = undefined

  /** Year, departments and majors change together, so that they never speak of different years. */
  async getDepartment(enrollment_year: unknown) {
    const isWanted = this.asking('majors')
    this.currentDeptNumber = this.navParams.get('dept_number')
    const departments = await this.readDepartments(eq('enrollment_year', enrollment_year ?? undefined))
    if (!departments || !isWanted()) return
    const majors = await this.readMajors(this.currentDeptNumber)
    if (!majors || !isWanted()) return
    this.currentEnrollmentYear = enrollment_year
    this.currentDepts = rowsOf(departments)
    this.currentMajors = rowsOf(majors)
  }

  async getCurrentMajors(dept_number: unknown) {
    if (this.isChosen(dept_number)) return
    const isWanted = this.asking('majors')
    const majors = await this.readMajors(dept_number)
    if (!majors || !isWanted()) return
    this.currentDeptNumber = dept_number
    this.currentMajors = rowsOf(majors)
  }

  isChosen(dept_number: unknown): boolean {
    return dept_number != null && String(dept_number) === String(this.currentDeptNumber)
  }

  getCurrentClasses({ major_no, major_name }: Major) {
    const params = { major_no, major_name, enrollment_year: this.currentEnrollmentYear }
    return this.api.nativeOpenPage('DepartmentSpecialtyTimetableDetailPage', params)
  }

  private readDepartments(
    years: ConditionOf<'srv_tch_timetable_dept'>,
    group?: MoreOfRead<'srv_tch_timetable_dept'>['group'],
  ) {
    return this.api.select(reading('srv_tch_timetable_dept', [years], { order: [asc('dept_number')], group }))
  }

  /** Without a department the condition travels without a value, and the server leaves it open. */
  private readMajors(dept_number: unknown) {
    const condition = [eq('mgmt_dept_id', dept_number ?? undefined)]
    return this.api.select(reading('srv_tch_bscinfo_major_info', condition, { order: [asc('major_no')] }))
  }
}

const rowsOf = <Found extends Row>(answer?: Response<Found>): Found[] => answer?.data?.filter(Boolean) ?? []
