import { watch } from 'vue'
import { eq, reading } from '../../backend/records'
import { fillIn, type Held } from './guardians'
import { GuardianScreen } from './GuardianScreen'
import type { GuardianRecord } from './tables'

const columns = [
  'stu_name',
  'stu_no',
  'approved_student_no',
  'student_card_type',
  'approved_document_type',
  'stu_identity_no',
  'approval_certificate_number',
  'whether_incumbency',
  'entrance_date',
] as const

/** The student confirms or corrects the identity data that the school holds. The name is misspelt like this. */
export class tudentParentInfoEdit extends GuardianScreen {
  record: GuardianRecord = {}
  /** Until then, a save would write an empty form over the stored one. */
  isRecordRead = false

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.getList())
    // The student row is read after the account, and may still be on its way.
    this.atEnd(
      watch(
        () => this.app.users.userStuInfo,
        () => this.fillFromStudent(),
      ),
    )
  }

  async update() {
    const uid = this.app.users.user?.uid
    if (!uid || !this.isRecordRead) return
    const row: GuardianRecord = Object.fromEntries(columns.map((column) => [column, this.record[column]]))
    if (typeof row.entrance_date === 'string') row.entrance_date = row.entrance_date.split('T')[0]
    if (await this.changeRecord(uid, row)) await this.leave('保存成功!')
  }

  private async getList() {
    const uid = await this.ownUid()
    const records = uid && (await this.readRecords(uid))
    if (!records) return false
    if (!records[0]) return true
    this.record = records[0]
    this.isRecordRead = true
    this.fillFromStudent()
    void this.app.users.ownStudent()
    void this.getPerson(uid)
    return true
  }

  private async getPerson(uid: string) {
    const answer = await this.api.post(
      reading('srv_public_person_info_basic', [eq('uid', uid)], { page: null, notCache: false }),
    )
    const person = answer && this.rowsOf(answer)?.[0]
    this.fill({ identity_type: person?.identity_type })
  }

  private fillFromStudent() {
    const { name, student_no, identity_no } = this.app.users.userStuInfo ?? {}
    if (this.isRecordRead) this.fill({ name, student_no, identity_no })
  }

  private fill(held: Held) {
    Object.assign(this.record, fillIn(this.record, held))
  }
}
