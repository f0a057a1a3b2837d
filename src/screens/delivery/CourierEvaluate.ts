import { adding, changing, eq, reading, type Response } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import type { Finding } from '../../backend/attempts'
import { Steps } from '../../backend/steps'
import { write } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import { parcels, rowsOrToast } from './parcels'
import type { Parcel } from './tables'

const evaluations = 'srv_rear_mall_evaluated_delivery'
const noCourier = '无法获取配送员信息，详情请联系管理员'

/** The buyer's stars for the courier of a parcel; read-only once they were given. */
export class CourierEvaluate extends Screen {
  private alldata = this.navParams.data
  allstatus = !this.alldata.courier || this.alldata.evaluated_state !== '已评价'
  courierinfor: Parcel = {}
  star3 = 0
  pingjiainfor = ''
  starlook = 3
  commeninfor: RowOf<typeof evaluations> = {}
  /** A retry after a refused parcel update must not count the evaluation twice. */
  private stored = new Steps(this.app.attempts, `evaluation of ${this.alldata.parcel_code}`)

  get isEvaluationStored(): boolean {
    return this.stored.has('evaluation')
  }

  override ionViewDidLoad() {
    this.atEnd(() => this.app.events.publish('courier_down'))
    if (!this.alldata.courier) return this.api.presentToast(noCourier)
    // Stars can be given without the lookup, but not shown without the stored evaluation.
    void this.stored.resume()
    if (this.allstatus) void this.app.stage.whileLoading(this.selectCourier(), '提交中.....')
    else void this.showOnceRead(() => this.readGiven(), '提交中.....')
  }

  async adddata() {
    if (!this.alldata.courier) return this.api.presentToast(noCourier)
    if (!this.star3) return this.api.presentToast('请评价快递员服务')
    if (this.isSending) return
    const isDone = await this.whileSending(this.app.stage.whileLoading(this.send(), '提交中.....'))
    if (isDone) await this.leave('评价成功！')
  }

  private async send(): Promise<boolean> {
    const { parcel_code, delivery_type } = this.alldata
    const row = {
      comment: this.pingjiainfor,
      parcel_code,
      service_score: this.star3,
      is_anonymous: '否',
      delivery_type,
    }
    const mark = changing(parcels, [eq('parcel_code', parcel_code)], { evaluated_state: '已评价' })
    const once = { what: `courier of ${parcel_code}`, find: () => this.findEvaluation() }
    const isDone =
      (await this.stored.take('evaluation', () =>
        write(this.app, adding(evaluations, [row]), { successBy: 'state', once }),
      )) && (await write(this.app, mark, { successBy: 'state' })).isStored
    if (isDone) await this.stored.finish()
    return isDone
  }

  private async findEvaluation(): Promise<Finding<Response>> {
    const found = await this.readEvaluations()
    return found && (found.length ? { answer: { state: 'SUCCESS' } } : 'absent')
  }

  private async selectCourier() {
    // His other parcels have the names and addresses of strangers.
    const query = reading(parcels, [eq('courier', this.alldata.courier)], {
      colNames: ['courier_name', 'img_no'],
      page: { pageNo: 1, rownumber: 1 },
    })
    const rows = await rowsOrToast(this.api, query)
    this.courierinfor = rows ? (rows[0] ?? {}) : this.alldata // the opener's parcel names the courier too
  }

  private readGiven(): Promise<boolean> {
    void this.selectCourier()
    return this.selectcomment()
  }

  private async selectcomment(): Promise<boolean> {
    const rows = await this.readEvaluations()
    if (rows?.[0]) {
      this.commeninfor = rows[0]
      this.starlook = Number(rows[0].service_score)
    }
    return !!rows
  }

  private readEvaluations() {
    return rowsOrToast(this.api, reading(evaluations, [eq('parcel_code', this.alldata.parcel_code)]))
  }
}
