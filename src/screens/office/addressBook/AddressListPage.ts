import { Screen } from '../../../ui/screen/Screen'
import type { Entry } from '../tables'
import { StaffDirectory, StudentDirectory, type Directory, type Person } from './directories'
import { isMissing, isRefusal, noOwnEntry, ownAccount, readEntry } from './people'

/** The address book: the user's own entry, the staff by department, the students by year and class. */
export class AddressListPage extends Screen {
  /** The directory on show: "kittens" is the staff's, "puppies" the students'. */
  pet = 'kittens'
  isShowTabs = false
  user: Entry = {}
  staff = new StaffDirectory(this.api)
  students = new StudentDirectory(this.api)

  get isStaffShown() {
    return this.pet === 'kittens'
  }

  get directory(): Directory {
    return this.isStaffShown ? this.staff : this.students
  }

  override ionViewDidLoad() {
    void this.init()
    void this.getCurrUserInfo()
    void this.staff.backTo(0)
    void this.students.backTo(0)
  }

  private async init() {
    const { isStudent } = await ownAccount(this.app)
    this.isShowTabs = !isStudent
    this.pet = isStudent ? 'puppies' : 'kittens'
  }

  private async getCurrUserInfo() {
    const isWanted = this.asking('own entry')
    const { uid, isStudent } = await ownAccount(this.app)
    const entry = uid && (await readEntry(this.api, uid))
    if (!entry || !isWanted()) return
    if (isMissing(entry)) return isStudent ? undefined : this.api.mention(noOwnEntry) // students have none
    if (isRefusal(entry)) this.api.mention(entry.resultMessage)
    this.user = entry
  }

  /** What failed together is read again together. */
  retry() {
    if (!this.user.name) void this.getCurrUserInfo()
    for (const directory of [this.staff, this.students]) if (directory.hasFailed) void directory.retry()
  }

  allpush() {
    return this.api.nativeOpenPage('AddressSearchAutodlgPage')
  }

  async onUpdateUserClick() {
    await this.app.stage.modal('AddressUpdatePage')
    void this.getCurrUserInfo()
  }

  onUserClick(row: Person) {
    const person = this.isStaffShown ? { type: 1, uid: row.person_id } : { type: 2, uid: row.uid }
    return this.api.nativeOpenPage('AddressDetailPage', person)
  }
}
