import {
  changing,
  deleting,
  eq,
  isAnswered,
  reading,
  type PagingInfo,
  type Query,
  type QueryOrder,
  type Response,
  type Row,
} from '../../backend/records'
import { noAnswerToRead } from '../../backend/http'
import type { Params } from '../../backend/stage'
import type { Value } from '../../backend/tables'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { addresses } from './requests'
import type { Address, Depot } from './tables'

const newestFirst: { order: QueryOrder<'create_time'>[] } = {
  order: [{ colName: 'create_time', orderType: 'DESC' }],
}
type Paged = { page: PagingInfo }
const pageSize = 10

/** A list of addresses or depots, the newest first. An event tells the checkout which one was chosen. */
abstract class PlaceList<Place extends Row, Name extends keyof Params = 'any screen'> extends Screen<Name> {
  list = new PagedList<Place>((pageNo, pages) =>
    this.read({ ...newestFirst, page: { pageNo, rownumber: pageSize * pages } }),
  )

  override ionViewWillEnter() {
    void this.list.refresh()
  }

  protected abstract read(more: typeof newestFirst & Paged): Promise<Response<Place> | undefined>
}

export class depotAddressInfoList extends PlaceList<Depot> {
  protected read(more: typeof newestFirst & Paged) {
    return this.api.select(reading('srv_rear_mall_depot_address', [], more))
  }

  selAddressInfo(row: Depot) {
    this.app.events.publish('to_cartPayadd_sel_depotaddress', row)
    return this.close()
  }
}

/** The user's receiving addresses, one of which may be the default. */
export abstract class AddressList extends PlaceList<Address, 'orderAddressInfoList' | 'addressInfoList'> {
  abstract title: string
  abstract forms: { add: string; update: string }
  /** True if a tap on a row chooses it. Otherwise the "确定" button returns `selectedlist`. */
  abstract choosesByTap: boolean
  /** The screen was opened to choose an address. */
  allsign = !!this.navParams.get('consign')
  /** The address that "确定" returns: the default one, or the last default if there is none now. */
  selectedlist: Address = {}

  override ionViewDidLoad() {
    this.list.onAnswer = () => (this.selectedlist = this.list.rows.findLast(isDefault) ?? this.selectedlist)
  }

  protected async read(more: typeof newestFirst & Paged) {
    const user = await this.app.stored.get('login_name')
    return this.api.select(reading(addresses, [eq('create_user', user)], more))
  }

  selAddressInfo(row: Address) {
    this.app.events.publish('to_cartPayadd_sel_address', row)
    return this.close()
  }

  /** Sets or clears the default address. A tick on the screen changes only after the server has stored it. */
  async changestate(isTicked: boolean, row: Address) {
    if (!isTicked) return void (await this.updatestate('否', row))
    const formers = await this.findDefaults(row)
    if (!formers) return this.api.presentToast(noAnswerToRead)
    if (!(await this.updatestate('是', row))) return
    this.selectedlist = row
    for (const former of formers) await this.updatestate('否', former)
  }

  /**
   * Returns the default address that this one replaces, or two after a lost request. If there may be more pages, asks the
   * school: the checkout could take a default that is not loaded yet.
   */
  private async findDefaults({ id }: Address): Promise<Address[] | undefined> {
    const { rows, isComplete } = this.list
    if (isComplete || rows.length < pageSize) return rows.filter(isDefault)
    const own = eq('create_user', await this.app.stored.get('login_name'))
    const answer = await this.whileSending(this.api.select(reading(addresses, [own, eq('is_default', '是')])))
    return isAnswered(answer) ? (answer.data ?? []).filter((address) => address.id !== id) : undefined
  }

  private async updatestate(is_default: '是' | '否', { id }: Address): Promise<boolean> {
    const isStored = await this.store(changing(addresses, [eq('id', id)], { is_default }))
    const row = this.list.rows.find((row) => row.id === id)
    if (isStored && row) row.is_default = is_default
    return row?.is_default === is_default
  }

  /**
   * Sends a change. Without a response, the list is read again: the user has been told to check it, and its rows say
   * whether the change is stored.
   */
  private async store(change: Query): Promise<boolean> {
    const { isStored, answer } = await this.write(change)
    if (!isStored && !answer) await this.list.reread() // not only the first page
    return isStored
  }

  add() {
    return this.api.nativeOpenPage(this.forms.add)
  }

  edit(row: Address) {
    return this.api.nativeOpenPage(this.forms.update, { ...row })
  }

  /** Deletes an address after the user has confirmed. */
  async addressDetail(id: Value) {
    if (!(await this.api.confirm('确定删除?'))) return
    const isStored = await this.store(deleting(addresses, [eq('id', id)]))
    if (!isStored && this.list.rows.some((row) => row.id === id)) return
    if (this.selectedlist.id === id) this.selectedlist = {}
    this.app.events.publish('to_cartPayadd_delete_address', id)
    await this.list.refresh()
  }
}

export class orderAddressInfoList extends AddressList {
  title = '收货地址管理'
  forms = { add: 'orderAddressInfoAdd', update: 'orderAddressInfoUpdate' }
  choosesByTap = true
}

export class addressInfoList extends AddressList {
  title = '地址管理'
  forms = { add: 'addressInfoAdd', update: 'addressInfoUpdate' }
  choosesByTap = false
}

const isDefault = ({ is_default }: Address) => is_default === '是'
