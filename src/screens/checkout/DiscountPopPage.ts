import { Screen } from '../../ui/screen/Screen'
import type { Activity, Packet } from './tables'

/** The discounts of one merchant, or of the whole order. It closes with the one that is ticked. */
export class DiscountPopPage extends Screen {
  gifts: Activity[] = this.navParams.get('gifts') ?? []
  packets: Packet[] = this.navParams.get('packets') ?? []
}
