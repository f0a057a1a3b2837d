import { Screen } from '../../ui/screen/Screen'
import type { Activity, Packet } from './tables'

/** Lists the discounts for one merchant or for the whole order. A tap on one closes the popover and returns it. */
export class DiscountPopPage extends Screen {
  gifts: Activity[] = this.navParams.get('gifts') ?? []
  packets: Packet[] = this.navParams.get('packets') ?? []
}
