import { firstRow, itself } from '../../backend/Fact'
import { allPages, asc, isAnswered, isEmpty, reading, textOf } from '../../backend/records'
import { schoolTime } from '../../backend/times'
import { entranceService, placeService, unchosen } from './trip'
import { WelcomeScreen } from './WelcomeScreen'
import type { Entrance } from './tables'

const page = { pageNo: 1, rownumber: 10 }

/** The last online step: when, where and with how many people the student arrives. */
export class RegisterScheduling extends WelcomeScreen<'RegisterScheduling'> {
  form = this.shows(
    async () => {
      // All pages, because the student can't search for a place that the list lacks.
      const places = await allPages((pageNo) =>
        this.api.select(
          reading(placeService, undefined, { order: [asc('arrived_no')], page: { ...page, pageNo } }),
        ),
      )
      const key = await this.ownKey()
      const trips = key.uid ? await this.select(entranceService, key, { page }) : undefined
      // The form writes all its columns. If the row could not be read, empty values would overwrite it.
      if (!isAnswered(trips)) return undefined
      const trip = firstRow(trips)
      // The form needs a place of arrival, either from the list or from the stored trip.
      const canUse = isAnswered(places) || trip?.arrived
      return canUse ? { places: places?.data ?? [], hasRow: !!trip, trip: formOf(trip) } : undefined
    },
    { as: itself },
  )
  /** Whether the error line of the field shows. */
  faults = { accompanying_number: false, arrived: false }

  get canSubmit() {
    return this.navParams.get('isOpt') === 0
  }

  check(column: keyof RegisterScheduling['faults']) {
    const choice = this.form.value?.trip[column]
    this.faults[column] = isEmpty(choice) || choice === unchosen.value
  }

  /** The arrival time needs no check: it starts filled, and its picker can't empty it. */
  async registerScheSubmit() {
    this.check('accompanying_number')
    this.check('arrived')
    if (this.faults.accompanying_number || this.faults.arrived) return this.api.presentToast('请检查输入！')
    const message = `确认提交报到行程？（修改截止日期：${textOf(this.navParams.get('end_time'))}）`
    if (!(await this.api.alertTips({ message }))) return
    const { hasRow, trip } = this.form.value!
    const row = { ...trip, arrival_time: formatDate(trip.arrival_time) }
    const key = await this.ownKey()
    if (
      (await this.update(entranceService, key, row)) &&
      (hasRow || (await this.hasRow(entranceService, key)))
    )
      await this.finishStep('设置成功!')
  }

  private async ownKey() {
    return { uid: (await this.app.users.getSysUserInfo())?.uid }
  }
}

/** Returns the initial values of the form. */
function formOf(trip: Entrance = { accompanying_number: unchosen.value, train_no: '', remark: '' }) {
  const { accompanying_number, arrived, arrival_time, vehicle_type, train_no, remark } = trip
  return {
    accompanying_number,
    arrived: arrived || unchosen.value,
    arrival_time: textOf(arrival_time) || schoolTime(),
    vehicle_type: vehicle_type || unchosen.value,
    train_no,
    remark,
  }
}

/** Converts "2018-08-06T23:18:20.145Z" to "2018-08-06 23:18:20". A time in the second format isn't changed. */
const formatDate = (time: string) => time.replace('T', ' ').slice(0, 19)
