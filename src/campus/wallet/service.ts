import type { Row } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { oneAtATime } from '../../ui/buttons/oneAtATime'
import { userQrcodePay } from './merchantCode'
import { confirmPayCall, order_Payment } from './payment'
import { orderName, type OrderInfo, type PayArg, type PaymentEnded, type Till } from './till'

const wallets = new WeakMap<Till, WalletService>()

/** Returns the app's one wallet service, made on first use. */
export function walletOf(app: Till): WalletService {
  if (!wallets.has(app)) wallets.set(app, new WalletService(app))
  return wallets.get(app)!
}

/**
 * Takes money from the user's wallet, one payment at a time. The code for it is loaded with the screen: if it were missing
 * after an order was placed, the checkout could neither go on nor try again.
 */
class WalletService {
  private guard = oneAtATime()

  constructor(private app: Till) {
    // Published by screens that have the user confirm an order before it is paid.
    app.events.subscribe('to_wallet_confirm_pay', (order) => {
      void this.alone(() => confirmPayCall(app, order as OrderInfo))
    })
  }

  /**
   * Returns whether the money for an order was taken. The order's row may still say otherwise, or fail to load. For a
   * canteen order, `id` is its number.
   */
  hasPaid(id: Value): boolean {
    void this.guard.isBusy.value // so that the buttons are drawn again once a payment has ended
    return this.app.attempts.hasMade(orderName(id))
  }

  /**
   * Resolves when the payment is over. Failures have been shown to the user by then. The result is
   * - the server's answer if the wallet has paid (see `isPaid`),
   * - the order if it is unpaid, or paid through WeChat,
   * - the order with `isUnanswered` if there was no response,
   * - undefined if no payment began.
   *
   * A caller that opens or closes a screen after the payment does so in `onEnd`, which is skipped when no payment
   * began. If the user has to set a password or bind the phone first, the wallet opens the screen for that after
   * `onEnd` has finished, so that this screen is on top.
   */
  order_Payment(arg: PayArg, onEnd?: PaymentEnded): Promise<Row | undefined> {
    return this.alone(() => order_Payment(this.app, arg, onEnd))
  }

  /** Pays a merchant the amount that the merchant's scanned code contains. */
  async userQrcodePay(merchant_code: string, amount: string | number): Promise<void> {
    await this.alone(() => userQrcodePay(this.app, merchant_code, amount))
  }

  /** Runs a payment, unless another one is running: a user who has left the screen of a payment must not pay twice. */
  async alone<Result>(payment: () => Promise<Result>): Promise<Result | undefined> {
    if (this.guard.isBusy.value) return void this.app.api.presentToast('上一笔支付还在处理中,请勿重复支付!')
    return this.guard.run(payment)
  }
}
