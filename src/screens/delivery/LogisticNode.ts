import { firstRow } from '../../backend/Fact'
import { asc, desc, eq, reading } from '../../backend/records'
import { orderLines, refreshOrderList } from '../../campus/orders/orders'
import { Screen } from '../../ui/screen/Screen'
import { parcels, steps } from './parcels'

/** The tracking of a parcel: its courier, its steps and its goods. */
export class LogisticNode extends Screen<'LogisticNode'> {
  private code = this.navParams.get('parcel_code')
  private ofParcel = [eq('parcel_code', this.code)]
  goods = this.shows(
    () => this.api.select(reading(orderLines, this.ofParcel, { order: [asc('create_time')] })),
    { tells: { empty: '' } },
  )
  parcel = this.shows(() => this.api.select(reading(parcels, this.ofParcel)), {
    as: firstRow,
    tells: { empty: '' },
  })
  steps = this.shows(() => this.api.select(reading(steps, this.ofParcel, { order: [desc('create_time')] })), {
    tells: {
      empty: this.code ? '暂无物流信息，详情请联系管理员！' : '无法获取订单信息，详情请联系管理员',
    },
  })

  override ionViewDidLoad() {
    this.atEnd(() => refreshOrderList(this.app))
    this.subscribe('courier_down', () => void this.parcel.refresh())
  }

  goelva() {
    return this.api.nativeOpenPage('CourierEvaluate', this.parcel.value)
  }
}
