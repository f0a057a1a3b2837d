import { asc, desc, eq, reading, type Condition, type Query, type Row } from '../../backend/records'
import { orderLines, refreshOrderList } from '../../campus/orders/orders'
import { Screen } from '../../ui/screen/Screen'
import type { OrderLine } from '../../campus/orders/tables'
import { parcels, rowsOrToast, steps } from './parcels'
import type { Parcel } from './tables'

/** Where a parcel stands: its courier, its tracking steps and its goods. */
export class LogisticNode extends Screen {
  tipsinfor: OrderLine[] = []
  courierinfor: Parcel = {}
  procRecodeList: { name: string; time: string }[] = []

  override ionViewDidLoad() {
    this.atEnd(() => refreshOrderList(this.app))
    if (!this.navParams.get('parcel_code')) return this.api.presentToast('无法获取订单信息，详情请联系管理员')
    this.subscribe('courier_down', () => void this.selectCourier())
    void this.showOnceRead(async () => {
      const parts = await Promise.all([this.selecttips(), this.selectCourier(), this.selectmap()])
      return parts.some(Boolean) // each is of use without the others
    })
  }

  goelva() {
    return this.api.nativeOpenPage('CourierEvaluate', this.courierinfor)
  }

  private async selecttips() {
    const rows = await this.read((ofParcel) => reading(orderLines, ofParcel, { order: [asc('create_time')] }))
    this.tipsinfor = rows ?? []
    return !!rows
  }

  private async selectCourier() {
    const isWanted = this.asking('parcel')
    const rows = await this.read((ofParcel) => reading(parcels, ofParcel, { order: undefined }))
    if (rows?.[0] && isWanted()) this.courierinfor = rows[0]
    return !!rows
  }

  private async selectmap() {
    const rows = await this.read((ofParcel) => reading(steps, ofParcel, { order: [desc('create_time')] }))
    if (!rows) return false
    if (!rows.length) this.api.mention('暂无物流信息，详情请联系管理员！')
    this.procRecodeList = rows.map(({ remark, create_time }) => ({ name: remark, time: create_time }))
    return true
  }

  private read<Found extends Row>(
    query: (ofParcel: Condition<'parcel_code'>[]) => Query<Found>,
  ): Promise<Found[] | undefined> {
    return rowsOrToast(this.api, query([eq('parcel_code', this.navParams.get('parcel_code'))]))
  }
}
