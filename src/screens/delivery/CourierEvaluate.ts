import { firstRow } from '../../backend/Fact'
import { findStored } from '../../backend/finding'
import { adding, changing, eq, reading, type Response } from '../../backend/records'
import { Batch } from '../../backend/Batch'
import { write } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import { parcels } from './parcels'

const evaluations = 'srv_rear_mall_evaluated_delivery'
const noCourier: Response = { state: 'FAILURE', resultMessage: '无法获取配送员信息，详情请联系管理员' }

/** The buyer's stars for the courier of a parcel; read-only once they were given. */
export class CourierEvaluate extends Screen<'CourierEvaluate'> {
  private parcel = this.navParams.data
  private evaluation = reading(evaluations, [eq('parcel_code', this.parcel.parcel_code)])
  readonly isGiven = !!this.parcel.courier && this.parcel.evaluated_state === '已评价'
  /** The courier's name and photo. Until they have been read, the name and photo from `parcel` are shown. */
  courier = this.shows(
    async () => {
      if (!this.parcel.courier) return noCourier
      // Reads no other columns: the courier's other parcels contain the names and addresses of strangers.
      const query = reading(parcels, [eq('courier', this.parcel.courier)], {
        colNames: ['courier_name', 'img_no'],
        page: { pageNo: 1, rownumber: 1 },
      })
      return this.api.select(query)
    },
    { as: (answer) => firstRow(answer) ?? this.parcel, tells: { empty: '' } },
  )
  given = this.shows(() => this.api.select(this.evaluation), {
    as: firstRow,
    tells: { empty: '' },
    isOnDemand: !this.isGiven,
  })
  star3 = 0
  pingjiainfor = ''
  /** Prevents a duplicate evaluation when the user tries again after a refused parcel update. */
  private stored = new Batch(this.app.notebook, `evaluation of ${this.parcel.parcel_code}`)

  get isEvaluationStored(): boolean {
    return this.stored.has('evaluation')
  }

  override ionViewDidLoad() {
    this.atEnd(() => this.app.events.publish('courier_down'))
    this.courier.set(this.parcel)
    void this.stored.resume()
  }

  async adddata() {
    if (!this.parcel.courier) return this.api.presentToast(noCourier.resultMessage)
    if (!this.star3 && !this.isEvaluationStored) return this.api.presentToast('请评价快递员服务')
    if (this.isSending) return
    const isDone = await this.whileSending(this.app.stage.whileLoading(this.send(), '提交中.....'))
    if (isDone) await this.leave('评价成功！')
  }

  private async send(): Promise<boolean> {
    const { parcel_code, delivery_type } = this.parcel
    const row = {
      comment: this.pingjiainfor,
      parcel_code,
      service_score: this.star3,
      is_anonymous: '否',
      delivery_type,
    }
    const mark = changing(parcels, [eq('parcel_code', parcel_code)], { evaluated_state: '已评价' })
    const once = {
      what: `courier of ${parcel_code}`,
      find: () => findStored(this.api, this.evaluation),
    }
    const isDone =
      (await this.stored.take('evaluation', () => write(this.app, adding(evaluations, [row]), { once }))) &&
      (await write(this.app, mark)).isStored
    if (isDone) await this.stored.finish()
    return isDone
  }
}
