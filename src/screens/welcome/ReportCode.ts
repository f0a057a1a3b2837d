import { charge_year } from '../../backend/deployment'
import { findStored } from '../../backend/finding'
import { firstRow, type Fact } from '../../backend/Fact'
import { adding, eq, isAnswered, isEmpty, isSameText, reading, textOf } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { isStudent, type SysUser } from '../../backend/users'
import { isPaidUp, readGreenChannel, readOwn, readPayStatics } from '../../campus/welcome/welcome'
import { hasBed, reportProgress, stepsAfter, stepsQuery, type RegeditStep } from './onSiteSteps'
import { oneOfMany, WelcomeScreen } from './WelcomeScreen'
import type { Station } from './tables'

const recordService = 'srv_stu_new_register_record'
const uncached = { notCache: true }

/**
 * A student's report code and on-site steps. A step is confirmed here either by staff who have scanned the student's
 * code, or by a student who has scanned the station's code (`step_tch_id`).
 */
export class ReportCode extends WelcomeScreen<'ReportCode'> {
  readonly student_user_id = textOf(this.navParams.get('user_id'))
  readonly createdCode = `tno=30&u=${this.student_user_id}`
  /** The signed-in user is a student. */
  is_show_code = false
  private userNum?: string

  student = this.shows(() => this.app.users.loadUserStuInfo(this.student_user_id), {
    as: firstRow,
    ...oneOfMany,
  })
  /** The account of the student on this screen, who isn't always the signed-in user. */
  account: Fact<SysUser | undefined> = this.shows(() => this.app.users.loadUserByUid(this.student_user_id), {
    as: firstRow,
    onAnswer: () => this.account.value?.user_number || this.api.mention('查询报到步骤异常'),
    isOnDemand: true,
  })
  steps = this.shows(() => this.api.select(stepsQuery), {
    tells: { silence: '查询报到步骤异常' },
    isOnDemand: true,
  })
  private records = this.shows(
    () => readOwn(this.api, recordService, this.account.value?.user_number, {}, uncached),
    {
      tells: { silence: '查询报到记录异常', empty: '' },
      onAnswer: (answer) => isAnswered(answer) && (this.justConfirmed = []),
      ...oneOfMany,
    },
  )
  /** The applications for the green channel. Unlike on the hub, they count in any state. */
  private applications = this.shows(
    () => readGreenChannel(this.api, this.account.value?.user_number, uncached),
    { tells: { silence: '查询绿色通道信息异常', empty: '' }, ...oneOfMany },
  )
  private isPaid = this.shows(() => readPayStatics(this.api, this.account.value?.uid, uncached), {
    as: (answer) => isPaidUp(firstRow(answer)),
    tells: { silence: '查询缴费情况信息异常', empty: '' },
    ...oneOfMany,
  })
  /** The stations whose steps can be confirmed here: the scanned one, or those of the signed-in member of staff. */
  private stations = this.shows(
    () => {
      const id = this.navParams.get('step_tch_id')
      const key = isEmpty(id) ? { staff_id: this.userNum } : { id }
      return this.select('srv_stu_new_register_charge_teacher', key)
    },
    { tells: { silence: '查询报到记录异常', empty: '' }, ...oneOfMany },
  )
  /** Steps whose record may be stored, but was not read back yet. Their button is hidden until then. */
  private justConfirmed: unknown[] = []

  get stuRegeditStep(): RegeditStep[] {
    const online = {
      green: this.applications.value && this.applications.value.length > 0,
      fees: this.isPaid.value,
      bed: this.student.isKnown ? hasBed(this.student.value) : undefined,
    }
    return stepsAfter(this.steps.value ?? [], this.records.value, online, reportProgress)
  }

  /** A read that the steps depend on has failed. */
  get hasLost(): boolean {
    const { student, account, records, applications, isPaid, stations } = this
    return [student, account, records, applications, isPaid, stations].some(({ hasFailed }) => hasFailed)
  }

  override ionViewDidLoad() {
    if (this.student_user_id) void this.refreshLoaderIndex()
    else void this.leave('参数异常!')
  }

  async refreshLoaderIndex() {
    const { student, account, steps, records, applications, isPaid, stations } = this
    const isWanted = this.asking('load')
    this.userNum = await this.app.stored.get('user_number')
    this.is_show_code = isStudent({ user_type: await this.app.stored.get('user_type') })
    await this.readEach(isWanted, [student, account, steps])
    if (!isWanted()) return
    const hasAccount = !!account.value?.user_number
    const marks = [...(hasAccount ? [records, applications, isPaid] : []), student]
    await Promise.all([
      steps.value?.length && this.readEach(isWanted, marks),
      hasAccount && stations.refresh(),
    ])
  }

  canConfirm({ isOver, step_serial_no }: RegeditStep): boolean {
    const isOpen = this.records.isKnown && isOver !== 0 && !this.justConfirmed.includes(step_serial_no)
    return isOpen && Number(step_serial_no) !== 0 && !!this.stationOf(step_serial_no)
  }

  async subStep(step_serial_no: unknown) {
    const station = this.stationOf(step_serial_no)
    if (station && (await this.verify(station))) await this.addStepRecord(step_serial_no, station)
  }

  private async verify({ verification_code }: Station): Promise<boolean> {
    if (!this.is_show_code || isEmpty(verification_code)) return true
    const question = { title: '温馨提示', placeholder: '请输入验证码!', confirm: '确认' }
    const typed = await this.app.stage.askText(question)
    if (typed === undefined) return false
    if (isSameText(typed, verification_code)) return true
    this.api.presentToast(typed ? '验证码输入错误！' : '请输入验证码！')
    return false
  }

  private async addStepRecord(step_serial_no: unknown, station: Station) {
    const uid = this.account.value?.user_number
    if (!uid) return this.api.presentToast('查询报到步骤异常')
    const record = {
      uid,
      register_time: NewDate(2),
      register_status: '1',
      register_type: '二维码',
      school_year: charge_year,
      staff_id: this.is_show_code ? undefined : this.userNum,
      step_id: station.step_id,
      remark: `已通过扫描${textOf(station.staff_id)}的二维码进行确认!`,
    }
    const { isStored, answer } = await this.write(adding(recordService, [record]), {
      once: {
        what: `${recordService} ${uid} ${textOf(station.step_id)}`,
        entered: '', // the default, the whole request, is never the same: it contains the time
        find: () =>
          findStored(this.api, reading(recordService, [eq('uid', uid)], uncached), (records) =>
            records.some(({ step_no }) => isSameText(step_no, step_serial_no)),
          ),
      },
      silenceTip: '查询报到步骤异常',
    })
    if (isStored) this.api.presentToast('步骤确认成功!')
    else if (answer) return
    this.justConfirmed.push(step_serial_no)
    void this.refreshLoaderIndex()
  }

  private stationOf(step_serial_no: unknown): Station | undefined {
    if (isEmpty(step_serial_no)) return undefined
    return this.stations.value?.findLast((row) => isSameText(row.step_serial_no, step_serial_no))
  }
}
