import type { SchoolTag } from '../../backend/deployment'
import { adding, isSameText, nested, textOf, type Query, type Row } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { ApprovalForm, pass } from '../../campus/approval/ApprovalForm'
import type { Driver } from './drivers'
import { rulesAt, usualRules } from './steps'
import type { Vehicle } from './vehicles'

interface CarAssignment {
  id: number
  car_data: Vehicle
  driver_data: Driver
}

export const carInfo = (car: Vehicle) => `${car.license_plate_no} : ${textOf(car.nuclear_load)}`
export const driverInfo = (driver: Driver) => `${driver.person_name} : ${textOf(driver.telephone)}`

/** Decides a car application. At the step that assigns cars, a "pass" adds a dispatch for each vehicle-driver pair. */
export class CarApprovalPage extends ApprovalForm {
  override title = '用车审批'
  override remarkLabel = '说明'
  override turnRows = { step: '转换到' }
  override turn_over: string | number = ''
  protected override isDecisionRequired = false

  /** The vehicle and the driver in the two inputs. */
  car_data?: Vehicle = undefined
  driver_data?: Driver = undefined
  dateList: CarAssignment[] = []
  /** The pair that the inputs are editing. */
  updateId?: number = undefined
  private num = 1
  private school?: SchoolTag = undefined

  private get rules() {
    return this.school ? rulesAt(this.school, this.step_no) : usualRules
  }

  protected get decisions() {
    return [{ key: '-1', value: '请选择' }, ...this.rules.decisions]
  }

  get isAssigning(): boolean {
    return !!this.rules.isSelCar && this.proc_result === pass.key
  }

  override ionViewDidLoad() {
    super.ionViewDidLoad()
    // A school without an edition of its own follows Tavro's rules.
    void this.app.login.getSchool().then((school = 'tavro') => (this.school = school))
    // A notification may have led the user from here to another application, whose form then lies above this one.
    const isMeant = ({ car_apply_no }: Row) => isSameText(car_apply_no, this.navParams.get('car_apply_no'))
    this.subscribe('to_carApproval_carInfo', (car) => {
      if (isMeant(car) && car.license_plate_no != null) this.car_data = car
    })
    this.subscribe('to_carApproval_deviceInfo', (driver) => {
      if (isMeant(driver) && driver.person_name != null) this.driver_data = driver
    })
  }

  allpush(picker: 'carList' | 'driverList') {
    const { car_apply_no, proc_instance_no, use_start, use_end } = this.navParams.data
    const selectList = this.dateList.map(assignedPair)
    return this.api.nativeOpenPage(picker, { car_apply_no, proc_instance_no, use_start, use_end, selectList })
  }

  /** Saves the pair in the inputs to the list. Returns false if it is incomplete. */
  saveDatalist(): boolean {
    const { car_data, driver_data } = this
    if (!car_data || !driver_data) {
      this.api.presentToast(car_data ? '必须选择司机！' : '必须选择车！')
      return false
    }
    const edited = this.dateList.find(({ id }) => id === this.updateId)
    if (edited) Object.assign(edited, { car_data, driver_data })
    else this.dateList.push({ id: this.num++, car_data, driver_data })
    this.car_data = this.driver_data = this.updateId = undefined
    return true
  }

  updateDataList({ id, car_data, driver_data }: CarAssignment) {
    Object.assign(this, { updateId: id, car_data, driver_data })
  }

  removeDataList({ id }: CarAssignment) {
    this.dateList = this.dateList.filter((pair) => pair.id !== id)
    if (id === this.updateId) this.car_data = this.driver_data = this.updateId = undefined
  }

  /** Also sends the pair in the inputs if the user didn't tap "保存". An incomplete pair stops the decision. */
  override async publicCall() {
    const isPairOpen = this.isAssigning && (this.car_data || this.driver_data)
    if (!isPairOpen || this.saveDatalist()) await super.publicCall()
  }

  protected override decisionData(): Row {
    const { turn_user_number: _, ...data } = super.decisionData()
    return data
  }

  protected override async serviceData(): Promise<Query[]> {
    const pairs = this.proc_result === pass.key ? this.dateList.map(assignedPair) : []
    const { use_cause, car_apply_no, dept_no } = this.navParams.data
    // The servers expect the approver in `user_id`, and the department's number in `dept_name`.
    const shared = {
      user_id: await this.app.stored.get('login_name'),
      use_cause,
      car_apply_no,
      dept_name: dept_no,
    }
    return pairs.map((pair) => nested(adding('srv_rear_car_send', [{ ...pair, ...shared }]))) as Query[]
  }
}

function assignedPair({ car_data, driver_data }: CarAssignment): RowOf<'srv_rear_car_send'> {
  const { model: models, license_plate_no, nuclear_load, vehicle_no, nuclear_weight } = car_data
  const { driver_no, person_name: driver_name } = driver_data
  return { driver_no, models, license_plate_no, nuclear_load, driver_name, vehicle_no, nuclear_weight }
}
