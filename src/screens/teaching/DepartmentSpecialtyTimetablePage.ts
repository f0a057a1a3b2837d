import {
  asc,
  eq,
  hasValue,
  isSameText,
  reading,
  type ConditionOf,
  type MoreOfRead,
  type Response,
  type Row,
} from '../../backend/records'
import { itself, type Fact } from '../../backend/Fact'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'

/** A department that has classes of an enrolment year, or the number of such departments. */
type Total = RowOf<'srv_tch_timetable_dept'>
type Major = RowOf<'srv_tch_bscinfo_major_info'>

/** These values change together, so that they always belong to the same year. */
interface Chosen {
  enrollment_year: unknown
  departments: Total[]
  dept_number: unknown
  majors: Major[]
}

/** The user chooses an enrolment year, a department and a major, to see the timetables of its classes. */
export class DepartmentSpecialtyTimetablePage extends Screen<'DepartmentSpecialtyTimetablePage'> {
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
  /** The read for the year or department that was tapped last. Undefined before the first tap. */
  tapped?: (isWanted: () => boolean) => Promise<Chosen | undefined> = undefined
  chosen: Fact<Chosen> = this.shows(async (_, isWanted) => this.tapped?.(isWanted), {
    as: itself,
    isOnDemand: true,
  })

  async getDepartment(enrollment_year: unknown) {
    const dept_number = this.navParams.get('dept_number')
    this.tapped = async (isWanted) => {
      const departments = await this.readDepartments(eq('enrollment_year', enrollment_year ?? undefined))
      const majors = departments && isWanted() && (await this.readMajors(dept_number))
      return majors
        ? { enrollment_year, departments: rowsOf(departments), dept_number, majors: rowsOf(majors) }
        : undefined
    }
    await this.chosen.refresh()
  }

  async getCurrentMajors(dept_number: unknown) {
    const { value: chosen } = this.chosen
    if (!chosen || this.isChosen(dept_number)) return
    this.tapped = async () => {
      const majors = await this.readMajors(dept_number)
      return majors && { ...chosen, dept_number, majors: rowsOf(majors) }
    }
    await this.chosen.refresh()
  }

  isChosen(dept_number: unknown): boolean {
    return dept_number != null && isSameText(dept_number, this.chosen.value?.dept_number)
  }

  getCurrentClasses({ major_no, major_name }: Major) {
    const params = { major_no, major_name, enrollment_year: this.chosen.value?.enrollment_year }
    return this.api.nativeOpenPage('DepartmentSpecialtyTimetableDetailPage', params)
  }

  private readDepartments(
    years: ConditionOf<'srv_tch_timetable_dept'>,
    group?: MoreOfRead<'srv_tch_timetable_dept'>['group'],
  ) {
    return this.api.select(reading('srv_tch_timetable_dept', [years], { order: [asc('dept_number')], group }))
  }

  /** Reads the majors of a department, or of all departments. */
  private readMajors(dept_number: unknown) {
    const condition = [eq('mgmt_dept_id', dept_number)].filter(hasValue)
    return this.api.select(reading('srv_tch_bscinfo_major_info', condition, { order: [asc('major_no')] }))
  }
}

const rowsOf = <Found extends Row>(answer?: Response<Found>): Found[] => answer?.data ?? []
