import { itself } from '../../../backend/Fact'
import { Screen } from '../../../ui/screen/Screen'
import { StaffDirectory, StudentDirectory, type Directory, type Person } from './directories'
import { cardOfAccount, cardOfEntry, isMissing, noOwnEntry, ownAccount, readEntry, type Card } from './people'

/** The address book: the user's own entry, the staff by department, the students by year and class. */
export class AddressListPage extends Screen {
  /** The visible directory: "kittens" for staff, "puppies" for students. */
  pet = 'kittens'
  isShowTabs = false
  own = this.shows((_, isWanted) => this.getCurrUserInfo(isWanted), { as: itself })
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
    void this.staff.backTo(0)
    void this.students.backTo(0)
  }

  private async init() {
    const { isStudent } = await ownAccount(this.app)
    this.isShowTabs = !isStudent
    this.pet = isStudent ? 'puppies' : 'kittens'
  }

  private async getCurrUserInfo(isWanted: () => boolean): Promise<Card | undefined> {
    const { uid, isStudent } = await ownAccount(this.app)
    const entry = uid ? await readEntry(this.api, uid) : undefined
    if (!entry) return undefined
    // Students have no entry. Their account shows instead, which is also what "更改信息" changes.
    if (isMissing(entry) && isStudent) return cardOfAccount((await this.app.users.getSysUserInfo()) ?? {})
    if (isWanted()) this.api.mention(isMissing(entry) ? noOwnEntry : entry.resultMessage)
    return cardOfEntry(entry)
  }

  async onUpdateUserClick() {
    await this.app.stage.modal('AddressUpdatePage')
    void this.own.refresh()
  }

  onUserClick(row: Person) {
    const person = this.isStaffShown ? { type: 1, uid: row.person_id } : { type: 2, uid: row.uid }
    return this.api.nativeOpenPage('AddressDetailPage', person)
  }
}
