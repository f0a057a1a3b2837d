import { firstRow } from '../../backend/Fact'
import { findStored } from '../../backend/finding'
import { allPages, eq, isSameText, oneOf, reading, textOf, type Response } from '../../backend/records'
import { noAnswerToRead, type Once } from '../../backend/writes'
import { orderLines, orders } from '../../campus/orders/orders'
import type { Order, OrderLine } from '../../campus/orders/tables'
import { walletOf } from '../../campus/wallet/service'
import { Screen } from '../../ui/screen/Screen'
import { entriesOf, parcels, receiptOf, type OrderEntry } from './parcels'
import type { Parcel } from './tables'

/** The waybill of one parcel, where the buyer confirms the receipt. */
export class waybillBasicDetail extends Screen<'waybillBasicDetail'> {
  private query = reading(parcels, [eq('parcel_code', this.navParams.get('parcel_code'))], {
    queryMethod: 'selectOne',
  })
  parcel = this.shows(() => this.api.select(this.query), { as: firstRow, isOnDemand: true })
  lines = this.shows((parcel) => this.readLines(parcel), { after: this.parcel })
  private headers = this.shows(
    (parcel) => this.api.select(reading(orders, [oneOf('order_code', parcel?.order_code)])),
    { after: this.parcel },
  )

  override ionViewWillEnter() {
    void this.parcel.refresh()
  }

  get entries(): OrderEntry[] {
    return entriesOf(textOf(this.parcel.value?.order_code), this.lines.value)
  }

  /** Reads all pages, because `is_complete` of the lines says which orders are complete. */
  private readLines({ order_code, parcel_code }: Parcel = {}): Promise<Response<OrderLine> | undefined> {
    const ofParcel = [oneOf('order_code', order_code), eq('parcel_code', parcel_code)]
    const colNames = ['goods_name', 'number', 'order_code', 'parcel_code', 'is_complete'] as const
    return allPages((pageNo) =>
      this.api.select(
        reading(orderLines, ofParcel, { colNames: [...colNames], page: { pageNo, rownumber: 10 } }),
      ),
    )
  }

  unpaidOrder(code: string): Order | undefined {
    return this.headers.value?.find(
      ({ id, order_code, order_status }) =>
        isSameText(order_code, code) && order_status === '待付款' && !walletOf(this.app).hasPaid(id),
    )
  }

  async _orderPay({ id, order_code, parent_order_code }: Order) {
    // Orders from a checkout with several merchants are paid together, on the detail screen of the order.
    if (parent_order_code) return this.api.nativeOpenPage('orderBasicDetail', { order_code })
    await walletOf(this.app).order_Payment({ app_id: '020', orderId: id })
    await this.parcel.refresh()
  }

  async receiptConfirm() {
    if (await this.api.alertTips({ title: '', message: '请确认收货后再操作.', yestext: '确定' }))
      await this.zuoItem()
  }

  /** Confirms the receipt, but only after the lines were read. Otherwise a complete order would stay open forever. */
  private async zuoItem() {
    if (this.lines.hasFailed) await this.lines.retry()
    if (this.lines.hasFailed) return this.api.presentToast(noAnswerToRead)
    const { value: parcel } = this.parcel
    if (!parcel?.parcel_code || this.lines.status === 'loading' || this.isSending) return
    const once: Once = {
      what: `receipt of ${parcel.parcel_code}`,
      find: () => findStored(this.api, this.query, ([row]) => row?.delivery_state === '已签收'),
    }
    const { isStored } = await this.write(receiptOf(parcel, this.entries), { once })
    if (!isStored) return
    this.parcel.set({ ...parcel, delivery_state: '已签收' }) // the button must not come back if the next read fails
    this.api.presentToast('操作成功')
    if (!this.isOver) await this.api.nativeOpenPage('centerEvaluationList')
  }
}
