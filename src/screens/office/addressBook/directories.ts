import { eq, reading, type Query } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { PagedList } from '../../../ui/lists/PagedList'
import { departmentsUnder, Trail } from '../Trail'
import type { Entry } from '../tables'
import { addressBook } from './people'
import { classEntry, provisionalYears, questionOf, yearEntry } from './studentLevels'

/** A member of staff, or a student. */
export type Person = Entry & RowOf<'srv_stu_student_info_basic_one'>

export abstract class Directory extends Trail {
  /** Absent at a level that has none. Each level gets a new list, so a late page lands in one that nobody sees. */
  people?: PagedList<Person>

  protected listOf(query: Query<Person> | undefined): PagedList<Person> | undefined {
    return query && new PagedList((pageNo) => this.api.post({ ...query, page: { pageNo, rownumber: 10 } }))
  }
}

export class StaffDirectory extends Directory {
  protected async read(isHere: () => boolean) {
    const department = this.path.at(-1)
    const number = department?.dept_number
    this.people = this.listOf(number ? reading(addressBook, [eq('dept_number', number)]) : undefined)
    const entries = await this.rowsOf(departmentsUnder(department))
    if (!isHere()) return
    this.entries = entries
    await this.people?.refresh()
  }
}

export class StudentDirectory extends Directory {
  override async backTo(depth: number) {
    const here = depth === this.path.length && this.path.at(-1)?.dept_type
    if (here === 'class') return
    await (here === 'year' ? this.open(this.path, this.entries) : super.backTo(depth))
  }

  protected async read(isHere: () => boolean) {
    const kind = this.path.at(-1)?.dept_type
    const question = questionOf(this.path)
    this.people = kind === 'class' ? this.listOf(question) : undefined
    if (kind === 'class') return void (await this.people?.refresh())

    const rows = await this.rowsOf(question)
    if (!isHere()) return
    if (rows.length) this.entries = kind === 'year' ? rows.map(classEntry) : rows
    else if (kind !== 'year') await this.readYears(isHere)
  }

  private async readYears(isHere: () => boolean) {
    this.entries = provisionalYears(new Date().getFullYear()).map(yearEntry)
    const rows = await this.rowsOf(reading('srv_stu_student_info_basic_year'))
    if (isHere()) this.entries = rows.map(({ enrollment_year }) => yearEntry(enrollment_year))
  }
}
