import { complaintAbout, firstRow, untold } from '../../backend/Fact'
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

/** The student confirms or corrects the identity data that the school has. The misspelt screen name must stay. */
export class tudentParentInfoEdit extends GuardianScreen {
  record = this.shows((_, isWanted) => this.readRecords(isWanted), {
    as: firstRow,
    onAnswer: () => {
      if (!this.record.value) return
      void this.fillFromStudent()
      void this.fillFromPerson()
    },
  })

  async update() {
    const { value: record } = this.record
    if (!record) return // it would overwrite the stored data with an empty form
    const row: GuardianRecord = Object.fromEntries(columns.map((column) => [column, record[column]]))
    if (typeof row.entrance_date === 'string') row.entrance_date = row.entrance_date.split('T')[0]
    if (await this.changeRecord(row)) await this.leave('保存成功!')
  }

  private async fillFromStudent() {
    const { name, student_no, identity_no } = (await this.app.users.ownStudent()) ?? {}
    this.fill({ name, student_no, identity_no })
  }

  private async fillFromPerson() {
    const uid = (await this.app.users.getSysUserInfo())?.uid
    const answer = await this.api.select(
      reading('srv_public_person_info_basic', [eq('uid', uid)], { page: null, notCache: false }),
    )
    this.api.mention(complaintAbout(answer, untold))
    this.fill({ identity_type: answer && firstRow(answer)?.identity_type })
  }

  private fill(held: Held) {
    const record = this.record.value!
    Object.assign(record, fillIn(record, held))
  }
}
