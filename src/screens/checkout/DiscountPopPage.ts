import { Screen } from '../../ui/screen/Screen'
import type { Activity, Packet } from './tables'

/** The discounts of one merchant (`arg` 1) or of the whole order. It closes with the one that is ticked. */
export class DiscountPopPage extends Screen {
  actiList: Activity[] = []
  disList: Packet[] = []

  override ionViewDidLoad() {
    const { data, arg } = this.navParams.data
    this.actiList = (arg === 1 && data?.activenew) || []
    this.disList = (arg === 1 ? data?.discountList : data) ?? []
  }
}
