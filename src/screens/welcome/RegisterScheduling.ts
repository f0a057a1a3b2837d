import { asc, isAnswered, reading, textOf } from '../../backend/records'
import { entranceService, placeService } from './trip'
import { isEmpty } from './values'
import { WelcomeScreen } from './WelcomeScreen'
import type { Entrance, Place } from './tables'

/** The value of the choice "请选择". As the means of transport it is even stored. */
export const unchosen = '000'

const page = { pageNo: 1, rownumber: 10 }
const eightHours = 8 * 60 * 60 * 1000

/** The last online step: when, where and with how many people the student arrives. */
export class RegisterScheduling extends WelcomeScreen {
  peopleNum?: string = unchosen
  arrivePlace = unchosen
  /** Its digits are the time at the school, UTC+8, wherever the phone is; they are never converted. */
  arriveTime = new Date(Date.now() + eightHours).toISOString()
  transport = unchosen
  trainNo?: string = ''
  scheremark?: string = ''
  arrivePlaceList: Place[] = []

  /** Whether the error line of the field shows. */
  peopleNumBool = false
  arrivePlaceBool = false

  get canSubmit() {
    return this.navParams.get('isOpt') === 0
  }

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.readTrip(), '正在加载...')
  }

  getPeopleNum() {
    this.peopleNumBool = isMissing(this.peopleNum)
  }

  getArrivePlace() {
    this.arrivePlaceBool = isMissing(this.arrivePlace)
  }

  /** The arrival time needs no check: it starts filled, and its picker can't empty it. */
  async registerScheSubmit() {
    this.getPeopleNum()
    this.getArrivePlace()
    if (this.peopleNumBool || this.arrivePlaceBool) return this.api.presentToast('请检查输入！')
    const message = `确认提交报到行程？（修改截止日期：${textOf(this.navParams.get('end_time'))}）`
    if (!(await this.api.alertTips({ message }))) return
    if (await this.insertRegisterSche()) await this.finishStep('设置成功!')
  }

  private async readTrip() {
    const places = await this.api.post(reading(placeService, undefined, { order: [asc('arrived_no')], page }))
    this.arrivePlaceList = places?.data ?? []
    const trips = await this.select(entranceService, await this.ownKey(), { page })
    const trip = trips?.data?.[0]
    if (trip) this.handleRegisterSchedulingData(trip)
    // Without any place the form can't be sent. A refused trip read may last, and leaves the form empty.
    return !!trips && (isAnswered(places) || !!trip?.arrived)
  }

  private handleRegisterSchedulingData(trip: Entrance) {
    this.peopleNum = trip.accompanying_number
    this.arrivePlace = trip.arrived || this.arrivePlace
    this.arriveTime = textOf(trip.arrival_time) || this.arriveTime
    this.transport = trip.vehicle_type || this.transport
    this.trainNo = trip.train_no
    this.scheremark = trip.remark
  }

  private async insertRegisterSche() {
    return this.update(entranceService, await this.ownKey(), {
      accompanying_number: this.peopleNum,
      arrived: this.arrivePlace,
      arrival_time: formatDate(this.arriveTime),
      vehicle_type: this.transport,
      train_no: this.trainNo,
      remark: this.scheremark,
    })
  }

  private async ownKey() {
    return { uid: (await this.app.users.getSysUserInfo())?.uid }
  }
}

const isMissing = (choice: unknown) => isEmpty(choice) || choice === unchosen

/** "2018-08-06T23:18:20.145Z" becomes "2018-08-06 23:18:20", which stays as it is. */
const formatDate = (time: string) => time.replace('T', ' ').slice(0, 19)
