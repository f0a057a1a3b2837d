import { charge_year } from '../../backend/deployment'
import { firstRow, itself, type Fact } from '../../backend/Fact'
import { reading } from '../../backend/records'
import { isReached } from '../../backend/times'
import { isStudent } from '../../backend/users'
import type { ListStatus } from '../../ui/lists/PagedList'
import { isPaidUp, readGreenChannel, readOwn, readPayStatics, type IsOpt } from '../../campus/welcome/welcome'
import { choice } from './beds'
import { isDecided, locked, onlineSteps, windowAt, type OnlineStep } from './onlineSteps'
import { descriptionOf, hasBed, hubProgress, stepsAfter, stepsQuery, type RegeditStep } from './onSiteSteps'
import { oneOfMany, WelcomeScreen } from './WelcomeScreen'

/** The hub for new students: the online steps, each of which unlocks the next, and later the on-site steps. */
export class WelHome extends WelcomeScreen {
  /** The account, with the user's real name. */
  me = this.shows(() => this.readMe(), {
    as: itself,
    onAnswer: (me) => me || void this.leave('没有当前用户信息,或用户信息查询异常,请稍候再试!'),
    isOnDemand: true,
  })
  /** The time window of the online steps. A refusal must not count as "no window", which would open every step. */
  period = this.shows(() => this.api.select(reading('srv_stu_new_register_set')), {
    as: ({ data }) => data?.findLast((row) => row.state === '新生线上迎新'),
    tells: { silence: '查询报到设置异常' },
    isOnDemand: true,
  })
  /** The on-site steps, which follow once the window has closed. */
  private stations = this.shows(
    async (period) => {
      const hasEnded = period?.end_time && isReached(period.end_time)
      return hasEnded ? this.api.select(stepsQuery) : { data: [] }
    },
    { after: this.period, tells: { silence: '查询报到步骤异常' }, takesRefusal: true },
  )
  private records = this.shows(
    () => readOwn(this.api, 'srv_stu_new_register_record', this.me.value?.user_number),
    { tells: { silence: '查询报到记录异常', empty: '' }, ...oneOfMany },
  )
  /** The first day for choosing beds. A refusal must not count as "no such day". */
  private bedPlan = this.shows(
    () =>
      this.select('srv_public_calendar_time_plan_setting', {
        plan_type: '宿舍选择开始时间',
        sch_year: String(charge_year),
      }),
    { as: firstRow, tells: { silence: '查询宿舍选择时间异常', empty: '' }, isOnDemand: true },
  )
  private payments = this.shows(
    () =>
      readOwn(this.api, 'srv_fin_new_actual_charge_amount', this.me.value?.uid, {
        charge_year: String(charge_year),
      }),
    { tells: { silence: '查询缴费记录异常', empty: '' }, ...oneOfMany },
  )

  // The online steps: each read waits for the one before it, and is sent only if that step is completed. The green
  // channel is an exception: the payments are read whatever the state of the application.

  private isInformed = this.shows(
    async () =>
      isStudent(this.me.value)
        ? readOwn(this.api, 'srv_welcome_app_perfect_verification', this.me.value?.uid)
        : { data: [] },
    {
      ...oneOfMany,
      as: (answer) => !!firstRow(answer),
      tells: { silence: '查询学生基本信息异常', empty: '' },
    },
  )
  private application = this.shows(
    async (isInformed) =>
      isInformed ? readGreenChannel(this.api, this.me.value?.user_number) : { data: [] },
    {
      after: this.isInformed,
      as: firstRow,
      takesRefusal: true,
      tells: { silence: '查询绿色通道信息异常', empty: '' },
    },
  )
  private isPaid = this.shows(
    async (isInformed, isWanted) => {
      await this.application.settled() // also if it fails
      return isInformed && isWanted() ? readPayStatics(this.api, this.me.value?.uid) : { data: [] }
    },
    {
      after: this.isInformed,
      as: (answer) => isPaidUp(firstRow(answer)),
      takesRefusal: true,
      onAnswer: (answer) => answer || this.api.mention('查询缴费情况信息异常'),
    },
  )
  /** The fee of the student's bed is perhaps not stored. It can be submitted again. */
  private lacksFee = false
  private isHoused = this.shows(
    async (isPaid) => (isPaid ? this.app.users.loadUserStuInfo(this.me.value?.uid) : { data: [] }),
    {
      after: this.isPaid,
      as: (answer) => hasBed(firstRow(answer)),
      takesRefusal: true,
    },
  )
  private hasTrip = this.shows(
    async (isHoused) =>
      isHoused ? readOwn(this.api, 'srv_stu_new_entrance_info_app', this.me.value?.uid) : { data: [] },
    {
      after: this.isHoused,
      as: (answer) => {
        const trip = firstRow(answer)
        return !!(trip?.arrived && trip.accompanying_number && trip.arrival_time)
      },
      takesRefusal: true,
      tells: { silence: '查询报到行程信息异常', empty: '' },
    },
  )
  private inOrder: Fact<unknown>[] = [this.period, this.records, this.bedPlan, this.payments, this.isInformed]

  get stuRegOnlineStep(): OnlineStep[] {
    return onlineSteps({
      isInformed: this.isInformed.value,
      application: this.application.value,
      isPaid: this.isPaid.value,
      isHoused: this.isHoused.value,
      lacksFee: this.lacksFee && !windowAt(this.period.value ?? {}).refusal,
      hasTrip: this.hasTrip.value,
    })
  }

  get stuRegeditStep(): RegeditStep[] {
    const online = {
      green: this.application.isKnown ? isDecided(this.application.value) : undefined,
      fees: this.isPaid.value,
      bed: this.isHoused.value,
    }
    return stepsAfter(this.stations.value ?? [], this.records.value, online, hubProgress)
  }

  /** "catch" as soon as one read has failed. */
  get status(): ListStatus {
    const { stations, application, isPaid, isHoused, hasTrip } = this
    const facts = [...this.inOrder, stations, application, isPaid, isHoused, hasTrip]
    if (facts.some(({ hasFailed }) => hasFailed)) return 'catch'
    return facts.some(({ status }) => status === 'loading') ? 'loading' : 'list'
  }

  override ionViewDidLoad() {
    this.subscribe('to_update_welcome_step', () => {
      // Completed steps stay completed. Others may now be completed, so their state is hidden until it is read again.
      for (const fact of [this.isInformed, this.isPaid, this.isHoused, this.hasTrip]) {
        if (!fact.value) fact.forget()
      }
      void this.refreshLoaderIndex()
    })
    void this.refreshLoaderIndex()
  }

  /** Lets a load under way end. Otherwise, a user who keeps pulling on a slow network would never see the steps. */
  async pull() {
    if (this.status !== 'loading') await this.refreshLoaderIndex()
  }

  async refreshLoaderIndex() {
    const isWanted = this.asking('load')
    for (const fact of this.inOrder) if (!fact.isKnown) fact.forget() // clears earlier failures
    await this.me.refresh()
    this.lacksFee = !!(await this.app.notebook.find(choice)) // needs the account, because notes belong to a user
    if (this.me.isKnown) await this.readEach(isWanted, this.inOrder)
  }

  /** It isn't known yet whether the step can be opened. The first step, "完善信息", is never locked. */
  isAwaited({ status, step_name }: OnlineStep): boolean {
    return status === undefined && step_name !== '完善信息'
  }

  async onlineClick(step: OnlineStep) {
    if (step.status === locked) return this.api.presentToast('请先完成前置步骤!')
    if (this.isAwaited(step)) return
    if (!(await this.learn(this.period))) return
    const sturegeOnline = this.period.value ?? {}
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
    if (this.isPaid.value || isDecided(this.application.value)) return toFees()
    if (!(await this.learn(this.payments))) return
    if (this.payments.value?.length) return toFees()
    const tapped = await this.app.stage.alert({
      title: '温馨提示',
      message: '是否需要申请绿色通道？',
      buttons: ['申请绿色通道', '不需要,立即缴费'],
    })
    if (tapped === 0) await this.api.nativeOpenPage('GreenPassPage')
    if (tapped === 1) await toFees()
  }

  private async openBeds() {
    if (!(await this.learn(this.bedPlan))) return
    const begin_time = this.bedPlan.value?.begin_time
    if (!begin_time || isReached(begin_time)) return this.api.nativeOpenPage('SelectBedPage', {})
    this.api.presentToast(`根据学院安排，各位同学可在${begin_time}后进行在线宿舍选择!`)
  }

  private async readMe() {
    const { users } = this.app
    const user = await users.getSysUserInfo()
    return !user || isStudent(user) ? user : { ...user, real_name: (await users.loadSysUser()).real_name }
  }
}
