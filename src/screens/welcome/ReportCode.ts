import { charge_year } from '../../backend/deployment'
import type { Finding } from '../../backend/attempts'
import { adding, isAnswered, textOf, type Response, type Row } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { isStudent, type Student, type SysUser } from '../../backend/users'
import { isPaidUp, readGreenChannel, readOwn, readPayStatics } from '../../campus/welcome/welcome'
import type { ListStatus } from '../../ui/lists/PagedList'
import {
  hasBed,
  markDoneOnline,
  markRecorded,
  reportProgress,
  stepNumbered,
  stepsOf,
  stepsQuery,
  type RegeditStep,
} from './onSiteSteps'
import { isEmpty, isSame } from './values'
import { WelcomeScreen } from './WelcomeScreen'
import type { Station } from './tables'

const recordService = 'srv_stu_new_register_record'
const uncached = { notCache: true }

/**
 * A student's report code and his on-site steps. A step is confirmed here by the staff member who has scanned
 * that code, or by the student after he has scanned the station's (`step_tch_id`).
 */
export class ReportCode extends WelcomeScreen {
  readonly student_user_id = textOf(this.navParams.get('user_id'))
  readonly createdCode = `tno=30&u=${this.student_user_id}`
  /** The signed-in user is a student. */
  is_show_code = false
  stuInfo: Student = {}
  /** The account of the student who is shown, who need not be the signed-in user. */
  stuUserInfo?: SysUser
  stuRegeditStep: RegeditStep[] = []
  /** What to show while there are no steps. The code above them needs no read. */
  stepsStatus: ListStatus = 'loading'

  private userNum?: string
  private teacherStepList: Station[] = []
  /** Steps whose record may have been written, but was not yet read back. Their button stays away meanwhile. */
  private justConfirmed: unknown[] = []

  override ionViewDidLoad() {
    void this.initBasic()
  }

  refreshLoaderIndex() {
    void this.initBasic()
  }

  canConfirm({ isTrue, isOver, step_serial_no }: RegeditStep): boolean {
    const isOpen = isOver !== 0 && !this.justConfirmed.includes(step_serial_no)
    return isTrue === '1' && isOpen && !!this.stuUserInfo?.user_number
  }

  async subStep(step_serial_no: unknown) {
    const station = this.teacherStepList.findLast((row) => isSame(row.step_serial_no, step_serial_no))
    if (station && (await this.verify(station))) await this.addStepRecord(step_serial_no, station)
  }

  private async verify({ verification_code }: Station): Promise<boolean> {
    if (!this.is_show_code || isEmpty(verification_code)) return true
    const question = { title: '温馨提示', placeholder: '请输入验证码!', confirm: '确认' }
    const typed = await this.app.stage.askText(question)
    if (typed === undefined) return false
    if (isSame(typed, verification_code)) return true
    this.api.presentToast(typed ? '验证码输入错误！' : '请输入验证码！')
    return false
  }

  private async addStepRecord(step_serial_no: unknown, station: Station) {
    const uid = this.stuUserInfo?.user_number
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
      successBy: 'state',
      once: {
        what: `${recordService} ${uid} ${textOf(station.step_id)}`,
        find: () => this.findRecord(uid, step_serial_no),
        silence: '查询报到步骤异常',
      },
    })
    if (isStored) this.api.presentToast('步骤确认成功!')
    else if (answer) return
    this.justConfirmed.push(step_serial_no)
    void this.initBasic()
  }

  private async findRecord(uid: unknown, step_serial_no: unknown): Promise<Finding<Response>> {
    const records = await readOwn(this.api, recordService, uid, {}, uncached)
    if (!isAnswered(records)) return undefined
    const isStored = records.data?.some(({ step_no }) => isSame(step_no, step_serial_no))
    return isStored ? { answer: { state: 'SUCCESS' } } : 'absent'
  }

  private async initBasic() {
    const { stored, users } = this.app
    if (!this.student_user_id) return this.leave('参数异常!')
    if (this.stepsStatus === 'catch') this.stepsStatus = 'loading'
    this.userNum = await this.latest('load', stored.get('user_number'))
    this.is_show_code = isStudent({ user_type: await this.latest('load', stored.get('user_type')) })
    this.stuInfo = (await this.readStudent()) ?? {}
    this.stuUserInfo = (await this.latest('load', users.loadUserByUid(this.student_user_id)))?.data?.[0]
    const account = this.stuUserInfo?.user_number ? this.stuUserInfo : undefined
    if (!account) this.api.mention('查询报到步骤异常')

    const rows = this.rowsIn(await this.latest('load', this.api.post(stepsQuery)), {
      silence: '查询报到步骤异常',
    })
    this.stepsStatus = rows ? 'list' : 'catch'
    if (rows?.length) this.stuRegeditStep = stepsOf(rows)
    await Promise.all([rows?.length && this.selRegeditStepRes(account), account && this.getTeacherStep()])
  }

  private async selRegeditStepRes(account?: SysUser) {
    const steps = this.stuRegeditStep
    if (account) {
      const { uid, user_number } = account
      const answer = await this.latest('load', readOwn(this.api, recordService, user_number, {}, uncached))
      const records = this.rowsIn(answer, { silence: '查询报到记录异常' })
      if (records) {
        markRecorded(steps, records)
        this.justConfirmed = []
      }

      // Unlike on the hub, an application counts whatever its state.
      const green = await this.read(readGreenChannel(this.api, user_number, uncached), '查询绿色通道信息异常')
      if (green.length) this.passStation('green')

      const [statics] = await this.read(readPayStatics(this.api, uid, uncached), '查询缴费情况信息异常')
      if (isPaidUp(statics)) this.passStation('fees')
    }
    if (hasBed(await this.readStudent())) this.passStation('bed')
    this.setNextStep()
  }

  private async getTeacherStep() {
    const id = this.navParams.get('step_tch_id')
    const key = isEmpty(id) ? { staff_id: this.userNum } : { id }
    const answer = await this.latest('stations', this.select('srv_stu_new_register_charge_teacher', key))
    const stations = this.rowsIn(answer, { silence: '查询报到记录异常' })
    if (!stations?.length) return
    this.teacherStepList = stations
    for (const { step_serial_no } of stations) {
      const step = stepNumbered(this.stuRegeditStep, step_serial_no)
      if (step && Number(step_serial_no) !== 0) step.isTrue = '1'
    }
  }

  private passStation(what: 'green' | 'fees' | 'bed') {
    markDoneOnline(this.stuRegeditStep, what)
    this.setNextStep()
  }

  private setNextStep() {
    const steps = this.stuRegeditStep
    reportProgress(steps).forEach((isOver, index) => (steps[index]!.isOver = isOver))
  }

  private async readStudent(): Promise<Student | undefined> {
    return (await this.latest('load', this.app.users.loadUserStuInfo(this.student_user_id)))?.data?.[0]
  }

  private async read<Found extends Row>(request: Promise<Response<Found> | undefined>, silence: string) {
    return this.rowsIn(await this.latest('load', request), { silence }) ?? []
  }
}
