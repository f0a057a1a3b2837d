import { eq, readingOne } from '../../../backend/records'
import { Screen } from '../../../ui/screen/Screen'
import { departmentsUnder, Trail } from '../Trail'
import type { Department } from '../tables'

/** The departments' introductions, along their tree. */
export class AddressdListPage extends Screen {
  trail = new Introductions(this.api)

  override ionViewDidLoad() {
    void this.trail.backTo(0)
  }
}

class Introductions extends Trail {
  /** Always the department of the last crumb: as it was listed, until it was read again. */
  currDept?: Department

  protected async read(isHere: () => boolean) {
    const department = (this.currDept = this.path.at(-1))
    const entries = await this.rowsOf(departmentsUnder(department, eq('app_show', '是')))
    if (!isHere()) return
    if (!department && entries.length === 1) return this.enter(entries[0]!)
    this.entries = entries
    if (!department || !entries.length) return

    const fresh = await this.api.post(readingOne('deptService', [eq('dept_number', department.dept_number)]))
    if (isHere() && fresh?.dept_number) this.currDept = fresh
  }
}
