import type { Row } from '../../backend/records'
import { columnsOf, guardianIn, slots, type Slot } from './guardians'
import { GuardianScreen } from './GuardianScreen'

/** The student's two guardians. A student without a record gets an empty one here. */
export class studentParentInfoList extends GuardianScreen {
  /** Until the record exists, a change would reach no row and still be answered "SUCCESS". */
  hasRecord = false
  /** The record could not be read, which must not look like "no guardians". */
  hasFailed = false
  private record: Row = {}

  get guardians() {
    return slots.map((slot) => ({ slot, ...guardianIn(this.record, slot) }))
  }

  override ionViewDidLoad() {
    void this.getJiazhangList()
    this.subscribe('to_student_parent_info_list_ref', () => void this.getJiazhangList())
  }

  /** After a start without network the user's record is missing too. */
  async retry() {
    await this.app.users.getSysUserInfo()
    await this.getJiazhangList()
  }

  edit(slot: Slot) {
    return this.api.nativeOpenPage('studentParentInfoAdd', {
      arg: 'update',
      num: slot,
      item: { ...this.record },
    })
  }

  async remove(slot: Slot) {
    const uid = this.app.users.user?.uid
    if (uid && (await this.changeRecord(uid, columnsOf(slot)))) {
      this.app.events.publish('to_student_parent_info_list_ref')
    }
  }

  private async getJiazhangList() {
    const uid = this.ownUid()
    const records = uid && (await this.readRecords(uid))
    this.hasFailed = !records && !this.hasRecord
    if (!records) return
    this.record = records[0] ?? this.record
    this.hasRecord = records.length > 0 || (await this.createRecord(uid))
  }
}
