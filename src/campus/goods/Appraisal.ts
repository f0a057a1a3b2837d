import type { Fact } from '../../backend/Fact'
import { findStored } from '../../backend/finding'
import { reading, type Condition, type Query, type Response, type Row } from '../../backend/records'
import type { Batch } from '../../backend/Batch'
import { anyTable } from '../../backend/tables'
import { write } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import type { Scored } from './tables'

/** The buyer's stars for an order: for each of its lines, and for the merchant. */
export abstract class Appraisal extends Screen {
  abstract readonly order: string | undefined
  /** The conditions that select the rows of this order. */
  abstract readonly ofOrder: Condition[]
  abstract readonly lines: Fact<Scored[]>
  /** What the server has stored already. A retry leaves it out, so that nothing is scored twice. */
  abstract readonly stored: Batch
  /** The merchant's service, hygiene and speed. 0 means that no star was tapped. */
  star1 = 0
  star2 = 0
  star3 = 0
  anonymous: '是' | '否' = '否'

  /** Sends what is not stored yet; true once all of it is. */
  protected abstract sendAll(): Promise<boolean>

  /** Reads rows of the order, after finding out what an earlier submission has stored. */
  protected async readOfOrder<Found extends Row>(query: Query<Found>): Promise<Response<Found> | undefined> {
    if (!this.order) return { state: 'FAILURE', resultMessage: '无法获取订单详情，请联系管理员' }
    await this.stored.resume()
    this.anonymous = this.stored.common.anonymous ?? this.anonymous
    return this.api.select(query)
  }

  async addmevalute() {
    if (!this.lines.isKnown || this.isSending) return
    const isDone = await this.whileSending(this.app.stage.whileLoading(this.sendAll(), '提交中...'))
    if (!isDone) return
    await this.stored.finish()
    await this.leave('评论成功！')
  }

  protected addOnce(name: string, query: Query): Promise<boolean> {
    const scores = reading(anyTable(String(query.serviceName)), this.ofOrder)
    const find = () => findStored(this.api, scores)
    // If an order is scored again, its earlier scores don't tell whether the new ones have arrived.
    const isFirst = this.navParams.get('order_status') !== '已完成'
    const once = { what: `${name} of ${this.order}`, ...(isFirst && { find }) }
    this.stored.common = { anonymous: this.anonymous }
    return this.stored.take(name, () => write(this.app, query, { once }))
  }
}

/** For a fact's `as`: returns the order's lines, without any stars yet. */
export const unscored = <Line extends Row>({ data = [] }: { data?: Line[] }): (Line & Scored)[] =>
  data.map((line) => ({ ...line, starcore: 0, starval: '' }))
