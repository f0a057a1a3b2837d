// Screens that send no requests: the hot-water manual and two samples of records.
import { Screen } from '../../ui/screen/Screen'
import type { RecordSheet } from './sheets'

export class MeterHelpPage extends Screen {}

export class PurchaseHistory extends Screen {
  sample: RecordSheet = {
    heading: [
      ['2018年1月', '消费金额：19.20元'],
      ['起止读数：120.00-126.00', '用量：6.00吨'],
    ],
    lines: [
      [
        ['日期：1月4号', '计量值：121.50吨'],
        ['用量：0.50吨', '冷水售价：3.20元'],
        ['消费金额：1.60元', '余额：45.20元'],
      ],
    ],
  }
}

const payment = [['缴费时间:2018.01.03 10:14:16'], ['缴费金额:50.00', '缴费人:张三'], ['余额:68.40']]

export class PaymentHistory extends Screen {
  sample: RecordSheet = { heading: [['一号公寓楼305室', '合计缴费:100.00']], lines: [payment, payment] }
}
