import { eq, readingOne } from '../../../backend/records'
import { Screen } from '../../../ui/screen/Screen'
import { departmentsUnder, Trail } from '../Trail'
import type { Department } from '../tables'

/** The introductions of the departments, arranged as a tree. */
export class AddressdListPage extends Screen {
  trail = new Introductions(this.api)

  override ionViewDidLoad() {
    void this.trail.backTo(0)
  }
}

class Introductions extends Trail {
  /** The department of the last breadcrumb: first its row from the list, then the row that was read again. */
  currDept?: Department

  protected async read(isHere: () => boolean) {
    const department = (this.currDept = this.path.at(-1))
    const answer = await this.ask(departmentsUnder(department, eq('app_show', '是')))
    const entries = answer?.data ?? []
    if (!isHere()) return undefined
    if (!department && entries.length === 1) void this.enter(entries[0]!)
    if (department && entries.length) void this.readAgain(department, isHere)
    return answer
  }

  private async readAgain(department: Department, isHere: () => boolean) {
    const fresh = await this.api.post(readingOne('deptService', [eq('dept_number', department.dept_number)]))
    if (isHere() && fresh?.dept_number) this.currDept = fresh
  }
}
