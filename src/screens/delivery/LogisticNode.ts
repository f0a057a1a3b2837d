import { firstRow } from '../../backend/Fact'
import {
  asc,
  desc,
  eq,
  reading,
  type Condition,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import { orderLines, refreshOrderList } from '../../campus/orders/orders'
import { Screen } from '../../ui/screen/Screen'
import { parcels, steps } from './parcels'

/** The tracking of a parcel: its courier, its steps and its goods. */
export class LogisticNode extends Screen {
  goods = this.shows(
    () => this.ofParcel((parcel) => reading(orderLines, parcel, { order: [asc('create_time')] })),
    { tells: { empty: '' } },
  )
  parcel = this.shows(() => this.ofParcel((parcel) => reading(parcels, parcel)), {
    as: firstRow,
    tells: { empty: '' },
  })
  steps = this.shows(
    () => this.ofParcel((parcel) => reading(steps, parcel, { order: [desc('create_time')] })),
    { tells: { empty: '暂无物流信息，详情请联系管理员！' } },
  )

  override ionViewDidLoad() {
    this.atEnd(() => refreshOrderList(this.app))
    this.subscribe('courier_down', () => void this.parcel.refresh())
  }

  goelva() {
    return this.api.nativeOpenPage('CourierEvaluate', this.parcel.value)
  }

  private async ofParcel<Found extends Row>(
    query: (parcel: Condition<'parcel_code'>[]) => Query<Found>,
  ): Promise<Response<Found> | undefined> {
    const code = this.navParams.get('parcel_code')
    if (!code) return { state: 'FAILURE', resultMessage: '无法获取订单信息，详情请联系管理员' }
    return this.api.select(query([eq('parcel_code', code)]))
  }
}
