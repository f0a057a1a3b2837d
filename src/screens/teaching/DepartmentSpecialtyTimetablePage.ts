import {
  asc,
  eq,
  hasValue,
  reading,
  textOf,
  type ConditionOf,
  type MoreOfRead,
  type Response,
  type Row,
} from '../../backend/records'
import { itself, type Fact } from '../../backend/Fact'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'

/** The classes of a department and enrolment year. */
type Total = RowOf<'srv_tch_timetable_dept'>
type Major = RowOf<'srv_tch_bscinfo_major_info'>

/** They change together, so that they never speak of different years. */
interface Chosen {
  enrollment_year: unknown
  departments: Total[]
  dept_number: unknown
  majors: Major[]
}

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
  /** What was tapped last: a year, which brings its departments, or one of these. Undefined before the first tap. */
  tapped?: (isWanted: () => boolean) => Promise<Chosen | undefined> = undefined
  chosen: Fact<Chosen> = this.shows(async (_, isWanted) => this.tapped?.(isWanted), {
    as: itself,
    isOnDemand: true,
  })

  async getDepartment(enrollment_year: unknown) {
    const dept_number: unknown = this.navParams.get('dept_number')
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
    return dept_number != null && textOf(dept_number) === textOf(this.chosen.value?.dept_number)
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

  /** Without a department, those of all. */
  private readMajors(dept_number: unknown) {
    const condition = [eq('mgmt_dept_id', dept_number)].filter(hasValue)
    return this.api.select(reading('srv_tch_bscinfo_major_info', condition, { order: [asc('major_no')] }))
  }
}

const rowsOf = <Found extends Row>(answer?: Response<Found>): Found[] => answer?.data ?? []
