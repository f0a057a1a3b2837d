import { asc, desc, eq, reading, type QueryOrder, type Row } from '../../backend/records'
import { orderLines, refreshOrderList } from '../../campus/orders/orders'
import { Screen } from '../../ui/screen/Screen'
import { parcels, rowsOrToast, steps } from './parcels'

/** Where a parcel stands: its courier, its tracking steps and its goods. */
export class LogisticNode extends Screen {
  tipsinfor: Row[] = []
  courierinfor: Row = {}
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
    const rows = await this.read(orderLines, [asc('create_time')])
    this.tipsinfor = rows ?? []
    return !!rows
  }

  private async selectCourier() {
    const isWanted = this.asking('parcel')
    const rows = await this.read(parcels)
    if (rows?.[0] && isWanted()) this.courierinfor = rows[0]
    return !!rows
  }

  private async selectmap() {
    const rows = await this.read(steps, [desc('create_time')])
    if (!rows) return false
    if (!rows.length) this.api.mention('暂无物流信息，详情请联系管理员！')
    this.procRecodeList = rows.map(({ remark, create_time }) => ({ name: remark, time: create_time }))
    return true
  }

  private read(service: string, order?: QueryOrder[]) {
    return rowsOrToast(
      this.api,
      reading(service, [eq('parcel_code', this.navParams.get('parcel_code'))], { order }),
    )
  }
}
