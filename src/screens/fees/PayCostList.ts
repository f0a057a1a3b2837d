import { FeeScreen, firstFifty } from './FeeScreen'
import { chargeSum, counted, listItems } from './items'
import type { Charge } from './tables'

/** The fee list: all that the school charges the student this year. */
export class PayCostList extends FeeScreen<'PayCostList'> {
  charges = this.shows(() => this.read('srv_fin_new_should_charge_amount', firstFifty), {
    as: ({ data = [] }) => ({
      required: data.filter((row) => !isOptional(row)),
      optional: listItems(data.filter(isOptional)),
    }),
    tells: { silence: '查询学生必选缴费异常', empty: '没有查询到应缴数据!' },
  })

  get bijiao_amount() {
    return chargeSum(this.charges.value?.required ?? [])
  }

  get checkAmount() {
    return chargeSum(counted(this.charges.value?.optional ?? []))
  }

  override ionViewDidLoad() {
    this.subscribe('to_update_charge_amount_list', () => {
      this.app.events.publish('to_update_welcome_step')
      void this.close()
    })
  }

  /** Opens the fee detail, which adds these sums to its total. Does nothing until the charges are known. */
  async subnext() {
    if (!this.charges.isKnown) return
    const { checkAmount, bijiao_amount } = this
    await this.api.nativeOpenPage('PayCostPage', {
      checkAmount,
      bijiao_amount,
      isOpt: this.navParams.get('isOpt'),
    })
  }
}

const isOptional = ({ is_optional }: Charge) => is_optional === '可选'
