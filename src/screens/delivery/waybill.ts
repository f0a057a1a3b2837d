import { eq, isAnswered, oneOf, reading, textOf } from '../../backend/records'
import { orderLines, orders } from '../../campus/orders/orders'
import { walletOf } from '../../campus/wallet/service'
import { Screen } from '../../ui/screen/Screen'
import type { Order } from '../../campus/orders/tables'
import { entriesOf, parcels, receiptOf, type OrderEntry } from './parcels'
import type { Parcel } from './tables'

/** The waybill of one parcel, on which its receipt is confirmed. */
export class waybillBasicDetail extends Screen {
  mainModel: Parcel = {}
  tiplist: OrderEntry[] = []
  /** A receipt sent before the lines have come would leave a complete order behind for good. */
  isReadingLines = false
  /** No parcel has the code that was scanned. */
  isUnknown = false
  private areLinesMissed = false
  private headers: Order[] = []
  private isConfirming = false

  override ionViewWillEnter() {
    void this.loadOrder()
  }

  async loadOrder() {
    const code = this.navParams.get('parcel_code')
    if (code) await this.showOnceRead(() => this.readParcel(code))
  }

  private async readParcel(code: string): Promise<boolean> {
    const isWanted = this.asking('parcel')
    const answer = await this.api.select(
      reading(parcels, [eq('parcel_code', code)], { queryMethod: 'selectOne' }),
    )
    const parcel = answer?.data?.[0]
    if (isAnswered(answer) && isWanted()) this.isUnknown = !parcel
    if (parcel && isWanted()) {
      this.mainModel = parcel
      void this.initDetailList()
      void this.loadHeaders(textOf(parcel.order_code))
    }
    return isAnswered(answer)
  }

  private async initDetailList() {
    const { order_code, parcel_code } = this.mainModel
    const codes = textOf(order_code)
    const isWanted = this.asking('lines')
    this.tiplist = entriesOf(codes)
    this.isReadingLines = true
    const query = reading(orderLines, [oneOf('order_code', codes), eq('parcel_code', parcel_code)], {
      colNames: ['goods_name', 'number', 'order_code', 'parcel_code', 'is_complete'],
      page: { pageNo: 1, rownumber: 10 },
    })
    const answer = codes && parcel_code ? await this.api.post(query) : undefined
    if (!isWanted()) return
    this.tiplist = entriesOf(codes, answer?.data ?? [])
    this.isReadingLines = false
    this.areLinesMissed = !answer?.data
  }

  private async loadHeaders(codes: string) {
    const isWanted = this.asking('headers')
    const answer = codes ? await this.api.post(reading(orders, [oneOf('order_code', codes)])) : undefined
    if (isWanted()) this.headers = answer?.data ?? []
  }

  unpaidOrder(code: string): Order | undefined {
    return this.headers.find(
      ({ order_code, order_status }) => order_code === code && order_status === '待付款',
    )
  }

  async _orderPay({ id, order_code, parent_order_code }: Order) {
    // An order of several merchants is paid as a whole, which its own screen knows.
    if (parent_order_code) return this.api.nativeOpenPage('orderBasicDetail', { order_code })
    await walletOf(this.app).order_Payment({ app_id: '020', orderId: id })
    await this.loadOrder()
  }

  async receiptConfirm() {
    if (this.isConfirming) return
    this.isConfirming = true
    if (await this.api.alertTips({ title: '', message: '请确认收货后再操作.', yestext: '确定' }))
      await this.zuoItem()
    this.isConfirming = false
  }

  private async zuoItem() {
    if (this.areLinesMissed) await this.initDetailList() // their marks say which orders are complete
    if (!this.mainModel.parcel_code || this.isReadingLines) return
    const isOpen = this.asking('receipt')
    const { isStored } = await this.write(receiptOf(this.mainModel, this.tiplist), {
      successBy: 'state',
    })
    if (!isStored) return
    this.mainModel.delivery_state = '已签收' // the button must not come back if the next read fails
    this.api.presentToast('操作成功')
    if (isOpen()) await this.api.nativeOpenPage('centerEvaluationList')
  }
}
