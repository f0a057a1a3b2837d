import { desc, eq, reading, type Response } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'

type Bill = RowOf<'srv_pay_qrcode_trade_record_app'>

/** The user's successful trades, newest first. */
export class WalletDetailListPage extends Screen {
  list = new PagedList((pageNo) => this.getWalletList(pageNo))

  override ionViewDidLoad() {
    void this.list.refresh()
  }

  async onPushDetail(bill: Bill) {
    await this.api.nativeOpenPage('WalletDetailContentPage', { ...bill })
  }

  private async getWalletList(pageNo: number): Promise<Response<Bill> | undefined> {
    const user_number = await this.app.users.ownNumber()
    const query = reading(
      'srv_pay_qrcode_trade_record_app',
      [eq('user_number', user_number), eq('trade_result', '成功')],
      {
        modle: 'pay',
        page: { pageNo, rownumber: 10 },
        order: [desc('create_time')],
      },
    )
    const answer = user_number ? await this.api.post(query) : undefined
    if (answer?.data || this.isOver) return answer
    const reason = answer
      ? answer.resultMessage || '查询学生消费信息信息异常'
      : '服务器或网络请求异常,请稍候再试!'
    this.api.mention(reason)
    return undefined
  }
}

const lines = {
  trade_details: '交易详情',
  trade_type: '交易类型',
  user_number: '交易账户',
  trade_result: '支付结果',
  trade_amount: '交易金额',
}

/** One bill, line by line. */
export class WalletDetailContentPage extends Screen<'WalletDetailContentPage'> {
  columns = Object.entries(lines).map(([name, label]) => ({
    name,
    label: `${label}:`,
    value: this.navParams.get(name as keyof typeof lines) || '',
    isMarked: name === 'trade_amount',
  }))

  override ionViewDidLoad() {
    if (!Object.keys(this.navParams.data).length) this.api.presentToast('参数异常,请稍后再试!')
  }
}
