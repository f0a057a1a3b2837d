import { itself } from '../../backend/Fact'
import { twoDecimals } from '../../backend/money'
import { changing, deleting, eq, oneOf, reading, textOf } from '../../backend/records'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { closureOf, isShort } from './obstacles'
import { goodsTotalOf } from './prices'
import { cart, type CartGroup, readActivities, readLines } from './requests'
import type { CartLine } from './tables'

/** The user's cart, merchant by merchant. Ticks and quantities of lines are kept on the server. */
export class cartInfo extends Screen {
  /** One row for each merchant, with its lines in `subCh`. */
  list = new PagedList<CartGroup>((pageNo) => this.readGroups(pageNo))
  /** The total price. It changes when a tick or a quantity is saved, not while a quantity is being edited. */
  sumModel = '0.00'
  sumNumber = 0
  allselected = false
  /** The latest read of the merchants. */
  private coming?: Promise<unknown>
  /** The latest save of each line's quantity, by line id. */
  private saves = new Map<unknown, Promise<boolean>>()

  get lines(): CartLine[] {
    return this.list.rows.flatMap(({ subCh }) => subCh ?? [])
  }

  get ticked(): CartLine[] {
    return this.lines.filter(isTicked)
  }

  override ionViewDidLoad() {
    this.list.onAnswer = (_, groups) => void this.loadc(groups)
    this.subscribe('to_mall_cartInfolist_refresh', () => this.load())
    // The user can open a merchant's goods from the cart, and a second cart from there. When the second cart closes,
    // the first one must reload: otherwise a tick in the first one would store its outdated quantities.
    this.atEnd(() => this.app.events.publish('to_mall_cartInfolist_refresh'))
    this.load()
  }

  private load() {
    this.coming = this.list.refresh()
  }

  /** Waits until all lines have been read, with their stored ticks. If the cart can't be read, the old ticks stay. */
  private async haveCome() {
    await this.coming
    await Promise.all(this.list.rows.map(({ reading }) => reading?.settled()))
  }

  private async readGroups(pageNo: number) {
    const user = await this.app.stored.get('login_name')
    const page = { pageNo, rownumber: 10 }
    return this.api.select(reading(`${cart}_list`, [eq('create_user', user)], { page, order: [] }))
  }

  private async loadc(groups: CartGroup[]) {
    await Promise.all(groups.map((group) => this.initCDetailList(group)))
    this.getSumMoney()
  }

  private async initCDetailList(group: CartGroup) {
    Object.assign(group, { subCh: [], pckState: ([1, '1', true] as unknown[]).includes(group.is_choose) })
    group.reading ??= this.shows(() => readLines(this.app, group), {
      as: itself,
      onAnswer: (lines = []) => {
        group.subCh = lines.map((line) => ({ ...line, ckState: isStoredTick(line.is_choose) }))
      },
      isOnDemand: true,
    })
    group.activities ??= this.shows(
      () => readActivities(this.app, group, group.subCh?.filter(isTicked) ?? []),
      { isOnDemand: true },
    )
    await group.reading.refresh({ isOther: true })
  }

  async retryLines(group: CartGroup) {
    await this.initCDetailList(group)
    this.getSumMoney()
  }

  private getSumMoney() {
    const { ticked, lines } = this
    this.sumModel = twoDecimals(goodsTotalOf(ticked))
    this.sumNumber = ticked.length
    this.allselected = ticked.length === lines.length
    for (const group of this.list.rows) void group.activities?.refresh()
  }

  updateToChild(state: boolean, line: CartLine, group: CartGroup) {
    this.tick(line, state)
    group.pckState = group.subCh!.every(isTicked)
    this.getSumMoney()
  }

  updateToParent(state: boolean, ...groups: CartGroup[]) {
    for (const group of groups) {
      group.pckState = state
      for (const line of group.subCh!) this.tick(line, state)
    }
    this.getSumMoney()
  }

  selectAll(state: boolean) {
    // Skips merchants whose lines could not be read.
    this.updateToParent(state, ...this.list.rows.filter(({ subCh }) => subCh?.length))
    this.allselected = state
  }

  private tick(line: CartLine, state: boolean) {
    line.ckState = line.is_choose = state
    // A quantity that is being edited is saved with the tick, and the checkout waits for it.
    void (line.showFinish === false ? this.saveNumber(line) : this.update(line))
  }

  onItemFinish(line: CartLine) {
    void this.saveNumber(line)
    this.getSumMoney()
  }

  private saveNumber(line: CartLine): Promise<boolean> {
    const isSaved = this.update(line)
    this.saves.set(line.id, isSaved)
    return isSaved
  }

  /** Saves a line. `attempts.change` queues saves of the same line, so a slow one can't overwrite a later one. */
  private async update({ id, number, is_choose }: CartLine): Promise<boolean> {
    const answer = await this.app.attempts.change(changing(cart, [eq('id', id)], { number, is_choose }))
    if (answer?.state === 'SUCCESS') return true
    this.api.presentToast('操作失败')
    return false
  }

  /** Waits until the quantities are saved, because the checkout reads them from the server. Retries a failed save. */
  private async areSaved(lines: CartLine[]): Promise<boolean> {
    const saved = lines.map(async (line) => {
      const isSaved = await (this.saves.get(line.id) ?? true)
      // After the user has left the cart, a retry could overwrite a newer quantity.
      return isSaved || (!this.isOver && this.saveNumber(line))
    })
    return (await Promise.all(saved)).every(Boolean)
  }

  /** Deletes the ticked lines. Reloads even without a response, because they may have been deleted. */
  async deleteTicked() {
    if (!this.ticked.length) return
    await this.write(deleting(cart, [oneOf('id', idsOf(this.ticked))]), {
      completeTip: '删除成功!',
    })
    await this.list.refresh({ isOther: true })
  }

  openMerchant(group: CartGroup) {
    return this.api.nativeOpenPage('goodsInfo', { ...group })
  }

  async settlement() {
    // The cart may still be reloading, for example after goods were added. Waits, so that no ticked line is missing.
    await this.whileSending(this.haveCome())
    if (this.isOver) return
    const objection = this.ticked.length ? this.list.rows.map(objectionTo).find(Boolean) : '您没有勾选！'
    if (objection) return this.api.presentToast(objection)
    const { ticked } = this
    if (!(await this.whileSending(this.areSaved(ticked))) || this.isOver) return
    await this.api.nativeOpenPage('cartPayAdd', { cart_id: idsOf(ticked) })
  }
}

const isTicked = (line: CartLine): boolean => !!line.ckState
const idsOf = (lines: CartLine[]) => lines.map(({ id }) => id).join()

/** The server may return `false` as a text. It must not count as a tick: "删除" deletes ticked lines at once. */
const isStoredTick = (stored: unknown) => !!stored && stored !== '0' && stored !== 'false'

function objectionTo(group: CartGroup): string | undefined {
  const lines: CartLine[] = group.subCh!.filter(isTicked)
  if (!lines.length) return undefined
  const short = lines.find(isShort)
  return closureOf(group) ?? (short && `抱歉，您勾选的${textOf(short.goods_name)}暂时没有货！`)
}
