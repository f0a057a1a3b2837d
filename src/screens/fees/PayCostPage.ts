import { firstRow } from '../../backend/Fact'
import { sumOf, twoDecimals } from '../../backend/money'
import { isPaidUp } from '../../campus/welcome/welcome'
import { FeeScreen, firstFifty } from './FeeScreen'
import { counted, detailItems, isAnyLeftOut, isPayable, optionidsOf, type Item } from './items'
import type { PayStatics } from '../../campus/welcome/tables'

/** The fee detail: the amount that the student still owes, the optional items, and the button to pay. */
export class PayCostPage extends FeeScreen<'PayCostPage'> {
  /** The optional items for everybody and for the student's major. Without them, no amount is shown or paid. */
  items = this.shows(
    async () => {
      const answer = await this.read('srv_fin_set_major_charge_optional', firstFifty)
      const student = await this.app.users.ownStudent()
      return answer && student && { ...answer, data: detailItems(answer.data ?? [], student.major_id) }
    },
    {
      tells: { silence: '查询学生可选缴费异常', empty: '' },
      onAnswer: () => this.tickAgain(),
      isOnDemand: true,
    },
  )
  loans = this.shows(() => this.read('srv_fin_pay_exception', newestFirst), {
    tells: { silence: '查询绿色通道信息异常', empty: '' },
    isOnDemand: true,
  })
  /** The amounts that the school counts as owed and paid. Without them, no amount is shown or paid. */
  statistics = this.shows(() => this.read('srv_fin_student_pay_statics'), {
    as: (answer): PayStatics => firstRow(answer) ?? {},
    tells: { silence: '查询缴费情况信息异常' },
    onAnswer: () => (this.hasTickChangedSum = this.mayBePaid && this.ticks.size > 0),
    isOnDemand: true,
  })
  payments = this.shows(() => this.read('srv_fin_new_actual_charge_amount'), {
    tells: { silence: '查询缴费记录异常', empty: '' },
    isOnDemand: true,
  })
  private hasTickChangedSum = false
  /** The ticks that the student has changed, by item id. They are kept when a payment makes the items reload. */
  private ticks = new Map<unknown, boolean>()
  /** The payment screen has been opened, so what is owed may have changed. */
  private mayBePaid = false

  get stuchageKexuanList(): Item[] {
    return this.items.value ?? []
  }

  get currCheckAmount() {
    return sumOf(counted(this.stuchageKexuanList).map(({ toll_amount }) => toll_amount))
  }

  get charge_amount_all() {
    if (!this.items.isKnown) return undefined
    const { bijiao_amount, checkAmount } = this.navParams.data
    return sumOf([bijiao_amount, checkAmount, this.currCheckAmount])
  }

  /** The amount to pay. It starts from what the server counts as owed, not from the fee list's sums. */
  get to_pay_amount2(): number | string | undefined {
    if (!this.statistics.value || !this.items.isKnown) return undefined
    const amount = sumOf([this.statistics.value.to_pay_amount, this.currCheckAmount])
    return this.hasTickChangedSum ? twoDecimals(amount) : amount
  }

  get canPay() {
    const areKnown = this.statistics.isKnown && this.items.isKnown
    return this.navParams.get('isOpt') === 0 && areKnown && !isPaidUp(this.statistics.value)
  }

  override ionViewDidLoad() {
    this.subscribe('to_update_charge_amount_detail', () => {
      void this.close()
      this.app.events.publish('to_update_charge_amount_list')
    })
    this.atEnd(() => {
      // If a parent has paid, or the response to a payment got lost, the welcome screens don't know yet that the next
      // step is open.
      if (isPaidUp(this.statistics.value)) this.app.events.publish('to_update_welcome_step')
    })
    void this.initfn()
  }

  override ionViewWillEnter() {
    if (this.mayBePaid) void this.readAnew()
  }

  private tickAgain() {
    for (const item of this.stuchageKexuanList.filter(isPayable)) {
      const checked = this.ticks.get(item.id) ?? item.checked
      if (checked !== item.checked) this.isCheckChange(item, checked)
    }
  }

  refreshLoaderIndex(): Promise<void> {
    this.ticks.clear()
    return this.readAnew()
  }

  private async readAnew() {
    this.items.forget()
    this.loans.forget()
    this.statistics.forget()
    await this.initfn()
  }

  override isCheckChange(item: Item, checked: boolean) {
    const { isCounted } = item
    super.isCheckChange(item, checked)
    this.hasTickChangedSum ||= item.isCounted !== isCounted
    this.ticks.set(item.id, item.isCounted) // an item that can't be unticked gets its tick back
  }

  async finRmark({ remark }: Item) {
    if (remark) await this.app.stage.alert({ title: '费用说明', message: String(remark), buttons: [] })
  }

  async pushAlipay() {
    if (isAnyLeftOut(this.stuchageKexuanList) && !isPaidUp(this.statistics.value)) {
      const tapped = await this.app.stage.alert({
        title: '重要提示',
        message:
          '尊敬的同学：你有关键业务没有勾选，建议返回并仔细阅读相关业务用途说明。若你已明确不需要相关业务，请点击支付并继续。',
        buttons: ['返回并添加', '拒绝并支付'],
      })
      if (tapped !== 1) return
    }
    await this.payJJump()
  }

  private async payJJump() {
    const charge_amount_all = this.to_pay_amount2
    if (!(Number(charge_amount_all) > 0)) return this.api.presentToast('支付金额异常,无法提交！')
    this.mayBePaid = true
    const { to_pay_amount, actual_money } = this.statistics.value!
    await this.api.nativeOpenPage('WxDetail', {
      charge_amount_all,
      optionids: optionidsOf(this.stuchageKexuanList),
      to_pay_amount,
      actual_money,
    })
  }

  /** Reads one after the other. If a read fails, the others continue. */
  private async initfn() {
    const isWanted = this.asking('load')
    for (const fact of [this.items, this.loans, this.statistics, this.payments]) {
      if (isWanted()) await fact.refresh()
    }
  }
}

const newestFirst = { order: [{ colName: 'create_time' as const, orderType: 'DESC' as const }] }
