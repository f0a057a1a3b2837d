import { eq, isAnswered, readingOne, textOf } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import type { Courier } from '../../campus/orders/tables'
import { couriers } from './parcels'

/** The work card of the signed-in courier. */
export class courierCodePage extends Screen {
  userObj: Courier = {}

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.getDeliveryAccount())
  }

  /** A path into the app's own assets names no stored picture. */
  get photo(): string {
    const path = textOf(this.userObj.img_no)
    return path.includes('assets') ? '' : path
  }

  private async getDeliveryAccount(): Promise<boolean> {
    const number = await this.app.stored.get('user_number')
    const query = readingOne(couriers, [eq('user_number', number), eq('state', '正常')])
    const row = number ? await this.api.post(query) : undefined
    if (!row || !Object.keys(row).length) this.api.mention('没有您的配送信息,请联系管理员！')
    else if (row.state === 'FAILURE') this.api.mention(row.resultMessage)
    else this.userObj = row
    return isAnswered(row)
  }
}
