import { eq, reading, type Query, type Response, type Row } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { PagedList } from '../../../ui/lists/PagedList'
import { departmentsUnder, Trail } from '../Trail'
import type { Department, Entry } from '../tables'
import { addressBook } from './people'
import { classEntry, provisionalYears, questionOf, yearEntry } from './studentLevels'

/** A member of staff, or a student. */
export type Person = Entry & RowOf<'srv_stu_student_info_basic_one'>

export abstract class Directory extends Trail {
  /** The people of the level, if it has any. Each level gets a new list, so late responses change only the old one. */
  people?: PagedList<Person>

  protected listOf(query: Query<Person> | undefined): PagedList<Person> | undefined {
    return query && new PagedList((pageNo) => this.api.select({ ...query, page: { pageNo, rownumber: 10 } }))
  }
}

export class StaffDirectory extends Directory {
  protected async read(isHere: () => boolean) {
    const department = this.path.at(-1)
    this.people = this.listOf(department && reading(addressBook, [eq('dept_number', department.dept_number)]))
    const answer = await this.ask(departmentsUnder(department))
    if (isHere()) void this.people?.refresh()
    return answer
  }
}

export class StudentDirectory extends Directory {
  /** Shown until the server has sent the enrolment years. */
  private yearsMeanwhile: Department[] = []

  override get entries() {
    return this.level.status === 'loading' && !this.level.isKnown ? this.yearsMeanwhile : super.entries
  }

  override async backTo(depth: number) {
    const here = depth === this.path.length && this.path.at(-1)?.dept_type
    if (here === 'class') return
    await (here === 'year' ? this.level.refresh() : super.backTo(depth))
  }

  protected async read(isHere: () => boolean) {
    this.yearsMeanwhile = []
    const kind = this.path.at(-1)?.dept_type
    const question = questionOf(this.path)
    this.people = kind === 'class' ? this.listOf(question) : undefined
    if (kind === 'class') {
      void this.people?.refresh()
      return { data: [] }
    }
    const answer = await this.ask(question)
    if (kind === 'year') return listing(answer, classEntry)
    if (!answer || answer.data?.length || !isHere()) return answer

    this.yearsMeanwhile = provisionalYears(new Date().getFullYear()).map(yearEntry)
    const years = await this.ask(reading('srv_stu_student_info_basic_year'))
    return listing(years, ({ enrollment_year }) => yearEntry(enrollment_year))
  }
}

const listing = <Found extends Row>(
  answer: Response<Found> | undefined,
  entryOf: (row: Found) => Department,
) => answer && { ...answer, data: answer.data?.map(entryOf) }
