import { reactive } from 'vue'
import { firstRow, itself, untold, type Fact } from '../../backend/Fact'
import {
  changing,
  eq,
  isAnswered,
  oneOf,
  reading,
  readingOne,
  textOf,
  type Response,
  type Row,
} from '../../backend/records'
import { fenOf, sumOf } from '../../backend/money'
import { orders } from '../../campus/orders/orders'
import { walletOf } from '../../campus/wallet/service'
import { Screen } from '../../ui/screen/Screen'
import { choiceAt, giftOf, isGift, isReached } from './discounts'
import { needsAddress, objectionTo, orderWrite, type Checkout } from './order'
import { placeOrder } from './placing'
import {
  deliveryWeightOf,
  getSumMoney,
  giftsOf,
  groupOf,
  hasMode,
  lineOf,
  packetsFor,
  totalOf,
  type Group,
} from './prices'
import { addresses, cart, goodsCodesOf, readActivities, readLines } from './requests'
import { defaultDelivery, nextDelivery } from './slots'
import type { Address, CartLine, Depot, Packet } from './tables'

/** The checkout: the chosen cart lines by merchant, where and when they go, their discounts, and the order. */
export class cartPayAdd extends Screen<'cartPayAdd'> implements Checkout {
  /** Quantities can be changed here only if the buyer could not choose one before. */
  updateNum = !!this.navParams.get('updateNum')
  delivery_date = ''
  delivery_time = ''
  depotAddress?: Depot = undefined
  /** The weight of the group that was changed last. */
  allWeight: string | 0 = 0
  /** The chosen lines by merchant. */
  groups = this.shows(() => this.readGroups(), {
    as: itself,
    onAnswer: () => Object.assign(this, defaultDelivery(new Date())),
  })
  /** The buyer's red packets for the whole order. */
  AllDiscountList = this.shows((groups: Group[]) => this.readPackets('是', groups), { after: this.groups })
  private pickedForAll?: Packet = undefined
  /** The delivery address: the user's default one, until they choose or enter another. */
  address = this.shows(() => this.readAddress(), {
    as: (answer): Address | undefined => withRegion(firstRow(answer)) ?? this.currAddress,
    after: this.groups,
  })
  private enteredAddress?: string | number
  private isOrdered = false

  get resultscModel(): Group[] {
    return this.groups.value ?? []
  }

  get currAddress(): Address | undefined {
    return this.address.value
  }

  get lines(): CartLine[] {
    return this.resultscModel.flatMap(({ subCh }) => subCh)
  }

  /** The sum of the merchants' totals, before the discount for the whole order. */
  private get total(): number {
    return sumOf(this.resultscModel.map(totalOf))
  }

  private get offeredForAll(): Packet[] {
    return (this.AllDiscountList.value ?? []).filter((packet) => isReached(this.total, packet))
  }

  get AllDiscountOne(): Packet | undefined {
    return choiceAt(this.total, this.pickedForAll, this.offeredForAll[0])
  }

  get sums() {
    return getSumMoney(this.resultscModel, this.AllDiscountOne)
  }

  private async readGroups(): Promise<Group[] | undefined> {
    const cart_id = this.navParams.get('cart_id')
    const query = reading(`${cart}_list`, [oneOf('cart_id', cart_id)], { page: { pageNo: 1, rownumber: 15 } })
    const answer = await this.api.select(query)
    if (!isAnswered(answer)) return undefined
    const groups = reactive((answer.data ?? []).map(groupOf)) as Group[]
    // Fails if any merchant's lines can't be read: without them, its fees and its total would be wrong.
    const reads = await Promise.all(groups.map((group) => this.initDetailList(group)))
    return reads.every(Boolean) ? groups : undefined
  }

  private async initDetailList(group: Group): Promise<boolean> {
    const lines = await readLines(this.app, group)
    if (!lines) return false
    group.subCh = lines.map(lineOf)
    group.offers = this.offersFor(group)
    void this.readOffers(group)
    return true
  }

  // Changes

  itemPlus(group: Group, line: CartLine) {
    this.changeQuantity(group, line, Number(line.number) + 1)
  }

  itemMins(group: Group, line: CartLine) {
    const number = Number(line.number)
    if (number > 0) this.changeQuantity(group, line, Math.max(number - 1, 1))
  }

  private changeQuantity(group: Group, line: CartLine, number: number) {
    line.number = number
    // The result doesn't matter: the order takes the quantity from this screen.
    void this.api.post(changing(cart, [eq('id', line.id)], { number }))
    this.allWeight = deliveryWeightOf(group.subCh)
    for (const each of this.resultscModel) {
      each.picked = undefined // the default applies again
      void this.readOffers(each)
    }
  }

  onItemFinish(group: Group, line: CartLine, mode: string) {
    line.delivery_mode = mode
    this.allWeight = deliveryWeightOf(group.subCh)
  }

  // Discounts

  private async readOffers(group: Group) {
    if (group.subCh.length) await group.offers?.refresh()
  }

  /** Reads the merchant's activities, then the buyer's red packets for this merchant. */
  private offersFor(group: Group): Fact<Packet[]> {
    const ask = async (_: void, isWanted: () => boolean) => {
      const activities = await readActivities(this.app, group, group.subCh)
      if (!isWanted()) return undefined
      if (activities?.state === 'FAILURE') this.api.mention(activities.resultMessage)
      else group.activeList = activities?.data ?? group.activeList
      return this.readPackets('否', [group])
    }
    return this.shows(ask, { tells: untold, isOnDemand: true })
  }

  private async readPackets(general_use: '是' | '否', groups: Group[]) {
    const user = await this.app.stored.get('login_name')
    return this.api.select(
      reading('srv_rear_mall_user_coupon', [
        eq('user_number', user),
        eq('general_use', general_use),
        eq('merchant_code', groups.map(({ merchant_code }) => merchant_code).join()),
        oneOf('goods_code', goodsCodesOf(groups.flatMap(({ subCh }) => subCh))),
      ]),
    )
  }

  /** Lets the buyer choose a discount for one merchant, or for the whole order if `group` is undefined. */
  async selectDiscountsDialog(group?: Group) {
    const params = group
      ? { gifts: giftsOf(group), packets: packetsFor(group) }
      : { packets: this.offeredForAll }
    const picked: Packet | string | undefined = await this.app.stage.popover('DiscountPopPage', params, {
      cssClass: 'QoxPopover',
    })
    if (!picked || typeof picked === 'string') return
    if (group) group.picked = isGift(picked) ? giftOf(picked) : picked
    else this.pickedForAll = picked
  }

  // Places and times

  override ionViewDidLoad() {
    this.subscribe('to_cartPayadd_sel_address', (row) => {
      const address = withRegion(row)
      if (address) this.address.set(address)
    })
    this.subscribe('to_cartPayadd_sel_depotaddress', (row) => {
      if (row.depot_name && row.depot_code) this.depotAddress = { ...row }
    })
    this.subscribe('to_cartPayadd_add_address', (id) => {
      this.enteredAddress = id
      void this.address.refresh()
    })
    this.subscribe('to_cartPayadd_delete_address', (id) => {
      if (String(this.currAddress?.id) === String(id)) this.address.set(undefined)
    })
  }

  /** Reads the address that the user has just entered, or the default one if anything is delivered. */
  private async readAddress(): Promise<Response<Address> | undefined> {
    const id = this.enteredAddress
    const user = await this.app.stored.get('login_name')
    if (!id && !(user && hasMode(this.lines, '配送'))) return none
    const where = id ? [eq('id', id)] : [eq('create_user', user), eq('is_default', '是')]
    return this.api.select(reading(addresses, where))
  }

  jumpAddList() {
    return this.api.nativeOpenPage('orderAddressInfoList', { consign: true })
  }

  jumpDepot() {
    return this.api.nativeOpenPage('depotAddressInfoList', { consign: true })
  }

  selPeiSongTime(slot: string) {
    Object.assign(this, nextDelivery(slot, new Date()))
  }

  // The order

  /** Places the order and pays for it. One checkout makes one order: only a failed write allows another try. */
  async settlement() {
    if (this.isSending || this.isOrdered) return
    const objection = await this.whileSending(this.objection())
    if (objection) return this.api.presentToast(objection)
    if (this.isOver) return
    const answer = await this.whileSending(this.placeOrder())
    if (!answer || this.isOver) return
    this.isOrdered = true

    const orderId = answer.ids?.[0]?.id
    const showOrder = (ended?: Row) => this.showOrder(orderId, ended)
    const hasBegun =
      orderId && (await walletOf(this.app).order_Payment({ app_id: '020', orderId }, showOrder))
    if (!hasBegun) await showOrder()
  }

  private async objection(): Promise<string | undefined> {
    const offers = this.offersObjection() // called first: it remembers the price that the buyer sees now
    await this.address.settled() // the address may still be loading
    return objectionTo(this) ?? (await offers) ?? this.timeObjection()
  }

  /** If the time slot has ended meanwhile, moves the delivery to the next day and returns a message about it. */
  private timeObjection(): string | undefined {
    const { delivery_date } = nextDelivery(this.delivery_time, new Date())
    if (delivery_date === this.delivery_date) return undefined
    this.delivery_date = delivery_date
    return '配送时间有变化，请确认后再提交'
  }

  /**
   * Waits for red packets that are still loading. Returns a message if they can't be read or the price has risen, so
   * that the buyer confirms again.
   */
  private async offersObjection(): Promise<string | undefined> {
    const isAsked = (offers?: Fact<Packet[]>) => offers?.status === 'loading'
    const awaited = [this.AllDiscountList, ...this.resultscModel.map(({ offers }) => offers)].filter(isAsked)
    const agreed = fenOf(this.sums.sumModel)
    await Promise.all(awaited.map((offers) => offers!.settled()))
    if (awaited.some((offers) => !offers!.isKnown || offers!.isStale))
      return '优惠信息没有读到，请确认金额后再提交'
    return fenOf(this.sums.sumModel) > agreed ? '金额有变化，请确认后再提交' : undefined
  }

  private async placeOrder() {
    const user = await this.app.stored.get('login_name')
    if (!user) return void this.api.presentToast('提交订单失败')
    const lines = this.resultscModel.flatMap(({ cart_id }) => textOf(cart_id).split(','))
    return placeOrder(this.app, orderWrite(this, user), lines, this.chosen)
  }

  /**
   * All that the buyer has chosen, by which a repeated order is recognised. Red packets and the price are left out: an
   * order uses up a red packet, so the same goods may cost more the second time.
   */
  private get chosen() {
    const { lines, resultscModel, depotAddress, delivery_date, delivery_time } = this
    const goods = lines.map(({ id, number, delivery_mode }) => [id, number, delivery_mode])
    const remarks = resultscModel.map(({ remark }) => remark)
    const address = needsAddress(lines) && this.currAddress?.delivery_address
    return [goods, remarks, address, depotAddress?.depot_code, delivery_date, delivery_time]
  }

  private async showOrder(orderId: unknown, ended?: Row) {
    const isOneOrder = orderId && this.resultscModel.length === 1
    // The answer to a successful payment doesn't name its order.
    const order_code = isOneOrder && (ended?.order_code ?? (await this.readOrderCode(orderId)))
    if (order_code) await this.giveWayTo('orderBasicDetail', { order_code })
    else await this.giveWayTo('orderBasicList', { data_type: '', data_sq: 1 })
  }

  private async readOrderCode(id: unknown): Promise<unknown> {
    return (await this.api.post(readingOne(orders, [eq('id', id)])))?.order_code
  }
}

const none = { data: [] }

/** Returns the address with its region in front, or undefined if both are blank. */
function withRegion(address?: Address): Address | undefined {
  const delivery_address = textOf(address?.regional_name) + textOf(address?.delivery_address)
  return delivery_address.trim() ? { ...address, delivery_address } : undefined
}
