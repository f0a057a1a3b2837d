import { charge_year } from '../../backend/deployment'
import { reading, textOf, type Response, type Row } from '../../backend/records'
import { isStudent } from '../../backend/users'
import { isPaidUp, readGreenChannel, readOwn, readPayStatics, type IsOpt } from '../../campus/welcome/welcome'
import { current, done, justtime, locked, onlineSteps, windowAt, type OnlineStep } from './onlineSteps'
import {
  descriptionOf,
  hasBed,
  hubProgress,
  markDoneOnline,
  markRecorded,
  stepsOf,
  stepsQuery,
  type RegeditStep,
} from './onSiteSteps'
import { WelcomeScreen } from './WelcomeScreen'

/** The hub of the welcome: the online steps, each opened by the one before it, and later the on-site steps. */
export class WelHome extends WelcomeScreen {
  username = ''
  isShowCode = false
  isShowOfficeStep = false
  stuRegeditStep: RegeditStep[] = []
  /** The time window of the online welcome. */
  sturegeOnline: Row = {}
  /** The first read of the online chain got no answer, so steps may look undone that are done. */
  hasFailed = false

  private steps = onlineSteps()
  /** The user number, which report records and green-channel rows hold in their column `uid`. */
  private unum?: string
  private uid?: string
  private dorDateObj?: Row
  private stuGreenInfo?: Row
  private chargeRecordList: Row[] = []

  get stuRegOnlineStep() {
    return Object.values(this.steps)
  }

  override ionViewDidLoad() {
    this.subscribe('to_update_welcome_step', () => this.refreshLoaderIndex())
    void this.initfn()
  }

  refreshLoaderIndex() {
    void this.initfn()
  }

  gocode(screen: string) {
    return this.api.nativeOpenPage(screen, { user_id: this.uid })
  }

  async onlineClick(step: OnlineStep) {
    if (step.status === locked) return this.api.presentToast('请先完成前置步骤!')
    const { sturegeOnline } = this
    const { end_time } = sturegeOnline
    const { isOpt, refusal } = windowAt(sturegeOnline)
    switch (step.step_name) {
      case '完善信息':
        return this.api.nativeOpenPage('WriteInfor', { end_time, isOpt, sturegeOnline })
      case '绿色通道':
        return refusal ? this.api.presentToast(refusal) : this.api.nativeOpenPage('GreenPassPage')
      case '缴学杂费':
        return this.payGreenConfirm(isOpt)
      case '选择床位':
        return refusal ? this.api.presentToast(refusal) : this.openBeds()
      case '报到行程':
        return this.api.nativeOpenPage('RegisterScheduling', { end_time, isOpt })
    }
  }

  async setpDes(step: RegeditStep) {
    const isFees = step.type === '缴费'
    const buttons = isFees ? ['查看缴费详情', '我知道了'] : ['我知道了']
    const tapped = await this.app.stage.alert({ title: '说明', message: descriptionOf(step), buttons })
    if (isFees && tapped === 0) await this.api.nativeOpenPage('PayCostList', { isOpt: 2 })
  }

  private async payGreenConfirm(isOpt: IsOpt) {
    const toFees = () => this.api.nativeOpenPage('PayCostList', { isOpt })
    const hasPaid = this.steps.fees.status === done || this.chargeRecordList.length > 0
    if (hasPaid || isDecided(this.stuGreenInfo)) return toFees()
    const tapped = await this.app.stage.alert({
      title: '温馨提示',
      message: '是否需要申请绿色通道？',
      buttons: ['申请绿色通道', '不需要,立即缴费'],
    })
    if (tapped === 0) await this.api.nativeOpenPage('GreenPassPage')
    if (tapped === 1) await toFees()
  }

  private openBeds() {
    const begin_time = this.dorDateObj?.begin_time
    if (!begin_time || justtime(begin_time)) return this.api.nativeOpenPage('SelectBedPage', {})
    this.api.presentToast(`根据学院安排，各位同学可在${begin_time}后进行在线宿舍选择!`)
  }

  /** A reload resets nothing: only an answer with rows replaces what the load before has left. */
  private async initfn() {
    const { users, stored } = this.app
    this.hasFailed = false
    const user = await this.latest('load', users.getSysUserInfo())
    if (!user) return this.leave('没有当前用户信息,或用户信息查询异常,请稍候再试!')
    this.unum = (await this.latest('load', stored.get('user_number'))) || user.user_number
    this.uid = (await this.latest('load', stored.get('user_id'))) || user.uid
    this.isShowCode = isStudent(user)
    const profile = isStudent(user) ? user : await this.latest('load', users.loadSysUser())
    this.username = textOf(profile.real_name)

    await this.selStuRegediterInfo()
    await this.selRegeditStep()
    await this.selRegeditRecord()
    await this.getDorStartDate()
    await this.getChargeRecordList()

    if (!isStudent(user) || !(await this.getUserStudentPersonInfo())) return
    await this.getUserGreenInfo()
    if ((await this.getUserPayStaties()) && (await this.getUserStuBedInfo())) await this.baodaochengchegn()
  }

  private async selStuRegediterInfo() {
    const rows = await this.read(this.api.post(reading('srv_stu_new_register_set')), '查询报到设置异常')
    this.sturegeOnline = rows.findLast((row) => row.state === '新生线上迎新') ?? this.sturegeOnline
  }

  private async selRegeditStep() {
    const { end_time } = this.sturegeOnline
    if (end_time) this.isShowOfficeStep = justtime(end_time)
    if (!this.isShowOfficeStep) return
    const rows = await this.read(this.api.post(stepsQuery), '查询报到步骤异常')
    if (rows.length) this.stuRegeditStep = stepsOf(rows)
    this.setNextStep()
  }

  private async selRegeditRecord() {
    const records = readOwn(this.api, 'srv_stu_new_register_record', this.unum)
    const rows = await this.read(records, '查询报到记录异常')
    markRecorded(this.stuRegeditStep, rows)
    this.setNextStep()
  }

  private async getDorStartDate() {
    const plans = this.select('srv_public_calendar_time_plan_setting', {
      plan_type: '宿舍选择开始时间',
      sch_year: String(charge_year),
    })
    const [plan] = await this.read(plans, '查询宿舍选择时间异常')
    this.dorDateObj = plan ?? this.dorDateObj
  }

  private async getChargeRecordList() {
    const year = { charge_year: String(charge_year) }
    const payments = readOwn(this.api, 'srv_fin_new_actual_charge_amount', this.uid, year)
    const rows = await this.read(payments, '查询缴费记录异常', '')
    if (rows.length) this.chargeRecordList = rows
  }

  // The online chain. A read that gives true has found its step done, and has opened the next.

  private async getUserStudentPersonInfo(): Promise<boolean> {
    const check = readOwn(this.api, 'srv_welcome_app_perfect_verification', this.uid)
    const answer = await this.latest('load', check)
    this.hasFailed = !answer // a refusal reads as "not filled in yet"
    const rows = this.rowsIn(answer, { silence: '查询学生基本信息异常' }) ?? []
    if (rows.length) complete(this.steps.information, '(已提交,可修改)', this.steps.fees)
    return rows.length > 0
  }

  private async getUserGreenInfo() {
    const [application] = await this.read(readGreenChannel(this.api, this.unum), '查询绿色通道信息异常')
    if (!application) return
    const { green, fees } = this.steps
    this.stuGreenInfo = application
    this.stuRegOnlineStep.forEach((step, index) => (step.step_no = index + 1))
    green.isshow = 1
    green.des = `(${textOf(application.proc_state)})`
    green.status = isDecided(application) ? done : current
    fees.status = isDecided(application) ? current : locked
    if (isDecided(application)) this.passStation('green')
  }

  private async getUserPayStaties(): Promise<boolean> {
    const answer = await this.latest('load', readPayStatics(this.api, this.uid))
    if (!answer) this.api.mention('查询缴费情况信息异常')
    if (!isPaidUp(firstRow(answer))) return false
    complete(this.steps.fees, '(已缴清)', this.steps.bed)
    this.passStation('fees')
    return true
  }

  private async getUserStuBedInfo(): Promise<boolean> {
    if (!hasBed(firstRow(await this.latest('load', this.app.users.loadUserStuInfo(this.uid))))) return false
    complete(this.steps.bed, '(已选择)', this.steps.trip)
    this.passStation('bed')
    return true
  }

  private async baodaochengchegn() {
    const entrance = readOwn(this.api, 'srv_stu_new_entrance_info_app', this.uid)
    const [trip] = await this.read(entrance, '查询报到行程信息异常')
    if (trip?.arrived && trip.accompanying_number && trip.arrival_time) {
      complete(this.steps.trip, '(已填写、可修改)')
    }
  }

  private passStation(what: 'green' | 'fees' | 'bed') {
    markDoneOnline(this.stuRegeditStep, what)
    this.setNextStep()
  }

  private setNextStep() {
    hubProgress(this.stuRegeditStep).forEach((isOver, index) => (this.stuRegeditStep[index]!.isOver = isOver))
  }

  private async read(request: Promise<Response | undefined>, silence: string, empty?: string) {
    return this.rowsIn(await this.latest('load', request), { silence, empty }) ?? []
  }
}

const isDecided = (application?: Row) => ['完成', '拒绝'].includes(application?.proc_state)

const firstRow = (answer?: Response) => (answer?.state === 'FAILURE' ? undefined : answer?.data?.[0])

function complete(step: OnlineStep, des: string, next?: OnlineStep) {
  step.status = done
  step.des = des
  if (next) next.status = current
}
