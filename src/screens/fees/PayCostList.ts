import type { Row } from '../../backend/records'
import type { ListStatus } from '../../ui/lists/PagedList'
import { FeeScreen, firstFifty } from './FeeScreen'
import { chargeSum, counted, listItems } from './items'

/** What the school charges the student this year. */
export class PayCostList extends FeeScreen {
  stuChargeBixuanList: Row[] = []
  status: ListStatus = 'loading'

  get bijiao_amount() {
    return chargeSum(this.stuChargeBixuanList)
  }

  get checkAmount() {
    return chargeSum(counted(this.stuchageKexuanList))
  }

  override ionViewDidLoad() {
    this.subscribe('to_update_charge_amount_list', () => {
      this.app.events.publish('to_update_welcome_step')
      void this.close()
    })
    void this.initfn()
  }

  refreshLoaderIndex() {
    this.stuChargeBixuanList = []
    this.stuchageKexuanList = []
    void this.initfn()
  }

  subnext() {
    const { checkAmount, bijiao_amount } = this
    return this.api.nativeOpenPage('PayCostPage', {
      checkAmount,
      bijiao_amount,
      isOpt: this.navParams.get('isOpt'),
    })
  }

  private async initfn() {
    this.status = 'loading'
    const answer = await this.read('srv_fin_new_should_charge_amount', firstFifty)
    this.status = answer?.data && answer.state !== 'FAILURE' ? 'list' : 'catch'
    const rows = this.rowsIn(answer, '查询学生必选缴费异常', '没有查询到应缴数据!')
    this.stuChargeBixuanList = rows.filter((row) => !isOptional(row))
    this.stuchageKexuanList = listItems(rows.filter(isOptional))
  }
}

const isOptional = ({ is_optional }: Row) => is_optional === '可选'
