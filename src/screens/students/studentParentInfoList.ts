import { columnsOf, guardianIn, slots, type Slot } from './guardians'
import { GuardianScreen } from './GuardianScreen'
import type { GuardianRecord } from './tables'

/** The student's two guardians. A student without a record gets an empty one here. */
export class studentParentInfoList extends GuardianScreen {
  private record: GuardianRecord = {}

  get guardians() {
    return slots.map((slot) => ({ slot, ...guardianIn(this.record, slot) }))
  }

  override ionViewDidLoad() {
    const load = () => void this.showOnceRead(() => this.getJiazhangList())
    load()
    this.subscribe('to_student_parent_info_list_ref', load)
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

  /** The cards wait for the record: until it exists, a change would reach no row and still be answered "SUCCESS". */
  private async getJiazhangList() {
    const uid = await this.ownUid()
    const records = uid && (await this.readRecords(uid))
    if (!records) return false
    this.record = records[0] ?? this.record
    return records.length > 0 || this.createRecord(uid)
  }
}
