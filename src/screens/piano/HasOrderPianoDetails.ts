import { firstRow } from '../../backend/Fact'
import { eq, isEmpty, reading, textOf } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { isDayOfUse } from './clock'
import { firstPage, halvesOf, read, unitDetails } from './piano'
import type { Hour } from './tables'

/** A booked hour with the password of its door lock. */
export class HasOrderPianoDetails extends Screen<'HasOrderPianoDetails'> {
  readonly pianoArg: Hour = this.navParams.get('pianoArg') ?? {}
  password = this.shows(() => this.readUnit(), { as: (answer) => textOf(firstRow(answer)?.room_code) })

  /** Reads the password again when the day of use begins: there is none before, and the screen may still be open. */
  override ionViewDidLoad() {
    this.watchClock(
      () => isDayOfUse(this.pianoArg.use_date, new Date()),
      () => void this.password.refresh({ isOther: true }),
    )
  }

  /** Reads the password, but only for the user's own hour: a search by staff also lists other people's hours. */
  private async readUnit() {
    const { id, apply_person, use_date, lock_phy_addr } = this.pianoArg
    const ownNumber = await this.app.users.ownNumber()
    if (!ownNumber) return undefined
    if (textOf(apply_person) !== ownNumber) return { data: [] }
    const needsLock = !!this.api.thirdUrl && isDayOfUse(use_date, new Date())
    const isSilent = needsLock && !(await this.createLockPassword())
    const isLockSilent = isSilent && !isEmpty(lock_phy_addr) // a room without a lock has no password
    const ofHour = reading(unitDetails, [eq('id', id)], { order: [], page: firstPage(10) })
    const answer = await read(this.api, ofHour)
    // Without a response from the lock system, a missing password is unknown: a tap then asks for it again.
    return isLockSilent && !answer?.data?.[0]?.room_code ? undefined : answer
  }

  /** Makes the lock system create a password and store it in the row of the hour. */
  private createLockPassword() {
    const unit = this.pianoArg
    const [begin, end] = halvesOf(unit.time_unit)
    const conditions = [
      eq('hexAddress', unit.concentrator_phy_addr),
      eq('lockAddress', unit.lock_phy_addr),
      eq('startTime', begin.slice(0, -3)),
      eq('overTime', end.slice(0, -3)),
      eq('decodeDate', unit.use_date),
      eq('userNumner', unit.apply_person), // as the lock system spells it
      eq('timeUnit', unit.time_unit),
      eq('pianoNo', unit.piano_no),
    ]
    return this.api.post(reading('srv_compute_lock_password', conditions, { modle: 'third' }))
  }
}
