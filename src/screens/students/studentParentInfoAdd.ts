import { columnsOf, guardianIn, objectionTo, type Guardian, type Slot } from './guardians'
import { GuardianScreen } from './GuardianScreen'

/** One guardian's data. The user adds a guardian by editing an empty slot. */
export class studentParentInfoAdd extends GuardianScreen<'studentParentInfoAdd'> {
  private isEditing = this.navParams.get('arg') === 'update'
  private slot: Slot = Number(this.navParams.get('num')) === 2 ? 2 : 1
  guardian: Guardian = this.isEditing ? guardianIn(this.navParams.get('item') ?? {}, this.slot) : {}

  async update() {
    if (!this.isEditing) return
    const objection = objectionTo(this.guardian)
    if (objection) return this.api.presentToast(objection)
    if (await this.changeRecord(columnsOf(this.slot, this.guardian))) await this.close()
  }
}
