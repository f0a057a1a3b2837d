import type { Row } from '../../backend/records'
import { walletOf } from '../../campus/wallet/service'
import { Screen } from '../../ui/screen/Screen'

/** Asks the buyer to confirm an order's amount before the wallet asks for the password. */
export class CartPayConfirmPopPage extends Screen {
  orderInfo: Row = this.navParams.get('data') ?? {}

  sendPay() {
    walletOf(this.app) // creates the wallet, which subscribes to this event
    this.app.events.publish('to_wallet_confirm_pay', this.orderInfo)
    return this.closeself()
  }

  closeself() {
    return this.close('CartPayConfirmPopPage')
  }
}
