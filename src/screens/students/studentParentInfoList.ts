import { firstRow } from '../../backend/Fact'
import { columnsOf, guardianIn, slots, type Slot } from './guardians'
import { GuardianScreen } from './GuardianScreen'

/** The student's two guardians. A student without a record gets an empty one here. */
export class studentParentInfoList extends GuardianScreen {
  /** The cards wait until the record exists: before that, a change does nothing, but the server answers "SUCCESS". */
  record = this.shows((_, isWanted) => this.getJiazhangList(isWanted), { as: firstRow })

  get guardians() {
    return slots.map((slot) => ({ slot, ...guardianIn(this.record.value ?? {}, slot) }))
  }

  override ionViewDidLoad() {
    this.subscribe('to_student_parent_info_list_ref', (stored) => {
      // Shows the change before the read, which may be slow or fail: the next edit begins with the values on the card.
      if (this.record.value) this.record.set({ ...this.record.value, ...stored })
      void this.record.refresh()
    })
  }

  edit(slot: Slot) {
    return this.api.nativeOpenPage('studentParentInfoAdd', {
      arg: 'update',
      num: slot,
      item: { ...this.record.value },
    })
  }

  remove(slot: Slot) {
    return this.changeRecord(columnsOf(slot))
  }

  private async getJiazhangList(isWanted: () => boolean) {
    const found = await this.readRecords(isWanted)
    if (!found || firstRow(found) || !isWanted()) return found
    return (await this.createRecord()) ? { data: [{}] } : undefined
  }
}
