import { charge_year } from '../../backend/deployment'
import { firstRow, type Fact } from '../../backend/Fact'
import { reading, textOf, type Response, type Row } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { isStudent } from '../../backend/users'
import type { ListStatus } from '../../ui/lists/PagedList'
import { isPaidUp, readGreenChannel, readOwn, readPayStatics, type IsOpt } from '../../campus/welcome/welcome'
import { isDecided, justtime, locked, onlineSteps, windowAt, type OnlineStep } from './onlineSteps'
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
  /** The time window of the online welcome. */
  sturegeOnline: RowOf<'srv_stu_new_register_set'> = {}

  /** The user number, which report records and green-channel rows hold in their column `uid`. */
  private unum?: string
  private uid?: string
  private dorDateObj?: RowOf<'srv_public_calendar_time_plan_setting'>
  private chargeRecordList: RowOf<'srv_fin_new_actual_charge_amount'>[] = []
  /** The on-site steps, and which of them were confirmed. */
  private stations: RowOf<'srv_stu_new_register_step'>[] = []
  private records: RowOf<'srv_stu_new_register_record'>[] = []
  private isLoading = false
  /** A read of this load got no answer. Those after it are still sent, but the user need not wait for them. */
  private hasLost = false

  // The online chain: each read waits for the one before it, and is sent only if that has found its step done.

  private isInformed = this.shows(() => readOwn(this.api, 'srv_welcome_app_perfect_verification', this.uid), {
    as: hasRow,
    takesRefusal: true, // it reads as "not filled in yet"
    tells: { silence: '查询学生基本信息异常' },
    isOnDemand: true,
  })
  private application = this.shows(
    async (isInformed, isWanted) => {
      const answer = isInformed ? await readGreenChannel(this.api, this.unum) : { data: [] }
      if (isWanted()) this.heed(answer, '查询绿色通道信息异常')
      return answer ?? { data: [] } // the fees don't wait for it
    },
    { after: this.isInformed, as: firstRow },
  )
  private isPaid = this.shows(
    async () => (this.isInformed.value ? readPayStatics(this.api, this.uid) : { data: [] }),
    {
      after: this.application,
      as: (answer) => isPaidUp(firstRow(answer)),
      takesRefusal: true,
      onAnswer: (answer) => answer || this.api.mention('查询缴费情况信息异常'),
    },
  )
  private isHoused = this.shows(
    async (isPaid) => (isPaid ? this.app.users.loadUserStuInfo(this.uid) : { data: [] }),
    {
      after: this.isPaid,
      as: (answer) => hasBed(firstRow(answer)),
      takesRefusal: true,
    },
  )
  private hasTrip = this.shows(
    async (isHoused) =>
      isHoused ? readOwn(this.api, 'srv_stu_new_entrance_info_app', this.uid) : { data: [] },
    {
      after: this.isHoused,
      as: (answer) => {
        const trip = firstRow(answer)
        return !!(trip?.arrived && trip.accompanying_number && trip.arrival_time)
      },
      takesRefusal: true,
      tells: { silence: '查询报到行程信息异常' },
    },
  )

  get stuRegOnlineStep(): OnlineStep[] {
    return onlineSteps({
      isInformed: this.isInformed.value,
      application: this.application.value,
      isPaid: this.isPaid.value,
      isHoused: this.isHoused.value,
      hasTrip: this.hasTrip.value,
    })
  }

  get stuRegeditStep(): RegeditStep[] {
    const steps = stepsOf(this.stations)
    markRecorded(steps, this.records)
    if (isDecided(this.application.value)) markDoneOnline(steps, 'green')
    if (this.isPaid.value) markDoneOnline(steps, 'fees')
    if (this.isHoused.value) markDoneOnline(steps, 'bed')
    const progress = hubProgress(steps)
    return steps.map((step, index) => ({ ...step, isOver: progress[index]! }))
  }

  /** "catch" from the first read on that got no answer. */
  get status(): ListStatus {
    if (this.hasLost) return 'catch'
    if (this.isLoading) return 'loading'
    const chain: Fact<unknown>[] = [this.isInformed, this.isPaid, this.isHoused, this.hasTrip]
    return chain.some(({ hasFailed }) => hasFailed) ? 'catch' : 'list'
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

  /** Whether it may be opened is not known yet. What a student fills in first needs nothing but his account. */
  isAwaited({ status, step_name }: OnlineStep): boolean {
    return status === undefined && step_name !== '完善信息'
  }

  async onlineClick(step: OnlineStep) {
    if (step.status === locked) return this.api.presentToast('请先完成前置步骤!')
    if (this.isAwaited(step)) return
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
    const hasPaid = this.isPaid.value || this.chargeRecordList.length > 0
    if (hasPaid || isDecided(this.application.value)) return toFees()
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
    this.isLoading = true
    this.hasLost = false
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

    if (isStudent(user)) await this.isInformed.refresh()
    else this.isInformed.set(false)
    this.isLoading = false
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
    if (rows.length) this.stations = rows
  }

  private async selRegeditRecord() {
    const records = readOwn(this.api, 'srv_stu_new_register_record', this.unum)
    const rows = await this.read(records, '查询报到记录异常')
    if (rows.length) this.records = rows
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

  private async read<Found extends Row>(
    request: Promise<Response<Found> | undefined>,
    silence: string,
    empty?: string,
  ) {
    return this.heed(await this.latest('load', request), silence, empty)
  }

  /** The rows of an answer. A lost one offers a retry. */
  private heed<Found extends Row>(answer: Response<Found> | undefined, silence: string, empty?: string) {
    if (!answer) this.hasLost = true
    return this.rowsIn(answer, { silence, empty }) ?? []
  }
}

const hasRow = (answer: Response) => !!firstRow(answer)
