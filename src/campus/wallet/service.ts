import type { Row } from '../../backend/records'
import type { OrderInfo, PayArg, Till } from './till'

const wallets = new WeakMap<Till, WalletService>()

/** The app's one wallet service, made on first use. */
export function walletOf(app: Till): WalletService {
  if (!wallets.has(app)) wallets.set(app, new WalletService(app))
  return wallets.get(app)!
}

/** Takes money from the user's wallet. What it takes to do so is loaded with the first payment. */
class WalletService {
  constructor(private app: Till) {
    // A screen that lets the user confirm an order first sends it here afterwards.
    app.events.subscribe('to_wallet_confirm_pay', (order) => {
      void this.road().then((road) => road.confirmPayCall(app, order as OrderInfo))
    })
  }

  /**
   * Ends once, when the payment has ended: with the server's answer when the money was taken (`isPaid`), and
   * with what was to be paid when it was not, when nobody knows (`isUnanswered`), or when WeChat took it. Gives
   * nothing when there was nothing to pay. Whatever went wrong, the user has read it by then.
   */
  async order_Payment(arg: PayArg): Promise<Row | undefined> {
    return (await this.road()).order_Payment(this.app, arg)
  }

  /** Pays a merchant whose code, with an amount in it, was scanned on the spot. */
  async userQrcodePay(merchant_code: string, amount: string | number): Promise<void> {
    await (await this.road()).userQrcodePay(this.app, merchant_code, amount)
  }

  private road() {
    return import('./payment')
  }
}
