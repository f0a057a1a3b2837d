import { Screen } from '../../ui/screen/Screen'

/** Lists the discounts for one merchant or for the whole order. A tap on one closes the popover and returns it. */
export class DiscountPopPage extends Screen<'DiscountPopPage'> {
  gifts = this.navParams.get('gifts') ?? []
  packets = this.navParams.get('packets') ?? []
}
