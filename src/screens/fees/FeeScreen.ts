import { charge_year } from '../../backend/deployment'
import type { MoreOfRead, Response } from '../../backend/records'
import type { Params } from '../../backend/stage'
import type { RowOf } from '../../backend/tables'
import { readOwn } from '../../campus/welcome/welcome'
import { Screen } from '../../ui/screen/Screen'
import { isBinding, type Item } from './items'

declare module '../../backend/events' {
  interface Events {
    /** The school has confirmed a payment: the fee detail closes, and passes it on to the fee list. */
    to_update_charge_amount_detail: void
    to_update_charge_amount_list: void
  }
}

/** The services whose rows belong to one `uid` and `charge_year`. */
type YearlyService =
  | 'srv_fin_new_should_charge_amount'
  | 'srv_fin_set_major_charge_optional'
  | 'srv_fin_pay_exception'
  | 'srv_fin_new_actual_charge_amount'
  | 'srv_fin_student_pay_statics'

/** The base of the fee list and the fee detail, with their reads and the tick boxes of optional items. */
export class FeeScreen<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  /** Ticks or unticks an item. If the item can't be unticked, it stays in the sums, and its tick soon returns. */
  isCheckChange(item: Item, checked: boolean): void {
    item.checked = checked
    if (checked || !isBinding(item)) return void (item.isCounted = checked)
    this.disableClick()
    this.after(200, () => (item.checked = true))
  }

  disableClick() {
    this.api.presentToast('当前选项不建议取消！')
  }

  /** Reads the student's rows of this charge year. */
  protected async read<Of extends YearlyService>(
    service: Of,
    more?: MoreOfRead<Of>,
  ): Promise<Response<RowOf<Of>> | undefined> {
    const { stored, users } = this.app
    const uid = (await stored.get('user_id')) || (await users.getSysUserInfo())?.uid
    return readOwn(this.api, service, uid, { charge_year } as RowOf<Of>, more)
  }
}

export const firstFifty = { page: { pageNo: 1, rownumber: 50 } }
