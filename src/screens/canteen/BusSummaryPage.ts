import { sumOf } from '../../backend/money'
import { eq, reading } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { isSameDay, stepDay } from '../../ui/dates/dateText'
import { Screen } from '../../ui/screen/Screen'
import { objectionTo } from './sales'
import type { Sale } from './tables'

/** The sales of a stall by dish, for one day or several. */
export class BusSummaryPage extends Screen {
  isRange = false
  dateStarts = NewDate(4)
  start_date = this.dateStarts
  end_date = this.dateStarts
  view: 'amount' | 'count' = 'amount'
  sales = this.shows(() => this.readSales(...this.period), { isOnDemand: true })
  /** The period of the last read. The date wheels may show another one by now. */
  private period = wholeDay(this.dateStarts)

  /** The columns of the view, which are morning, noon, afternoon and their total. */
  get figures() {
    return (['breakfast', 'lunch', 'dinner', 'total'] as const).map(
      (period) => `${period}_${this.view}` as const,
    )
  }

  get amountNumberData(): Sale[] {
    return this.sales.value ?? []
  }

  get amountNumSum(): number[] {
    return this.figures.map((column) => sumOf(this.amountNumberData.map((row) => row[column])))
  }

  /** Shows the new day after midnight, because a stall's tabs stay open for days. */
  override ionViewDidLoad() {
    this.onNewDay((yesterday) => {
      if (this.isRange || !isSameDay(this.dateStarts, yesterday)) return
      this.dateStarts = NewDate(4)
      void this.loadDay()
    })
  }

  /** Reloads whenever the user returns to the tab, because there may be new sales. */
  override ionViewWillEnter() {
    void this.sales.refresh()
  }

  /** Reads the day again after a query for several days: their sum must not stand below one date. */
  Selected(isRange: boolean) {
    this.isRange = isRange
    if (!isRange && String(this.period) !== String(wholeDay(this.dateStarts))) void this.loadDay()
  }

  setSelectData(direction: 'pre' | 'next'): Promise<void> {
    this.dateStarts = stepDay(this.dateStarts, direction)
    return this.loadDay()
  }

  async queryDate(): Promise<void> {
    const objection = objectionTo(this.start_date, this.end_date)
    if (objection) this.api.presentToast(objection)
    else await this.loadDate(this.start_date, this.end_date)
  }

  private loadDay() {
    return this.loadDate(...wholeDay(this.dateStarts))
  }

  private loadDate(...period: [start: string, end: string]) {
    this.period = period
    return this.sales.refresh({ isOther: true })
  }

  private async readSales(start_time: string, end_time: string) {
    const merchant_no = await this.app.stored.get('login_name')
    const condition = [eq('merchant_no', merchant_no), eq('start_time', start_time), eq('end_time', end_time)]
    return merchant_no ? this.api.select(reading('srv_rear_order_info_basic_analysis', condition)) : undefined
  }
}

const wholeDay = (day: string): [start: string, end: string] => [`${day} 00:00:00`, `${day} 23:59:59`]
