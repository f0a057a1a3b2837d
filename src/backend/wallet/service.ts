import type { Device } from '../../device/device'
import type { Api } from '../api'
import type { EventBus } from '../events'
import type { Row } from '../records'
import type { Stage } from '../stage'
import type { Stored } from '../stored'
import type { UserService } from '../users'

/** What a screen asks the wallet to pay. */
export type PayArg =
  /** An order of the shop by its row, or one of the canteen by its number. */
  | { app_id: '020'; orderId: string | number }
  | { app_id: '020'; order_no: string }
  | { app_id: 'ele_meter' | 'hot_meter' | 'cold_meter'; meterNo: string; order_amount: number | string }
  | { app_id: 'newcapec_account'; order_amount: number }

/** What is being paid: the row of an order, or the top-up that was asked for. */
export interface OrderInfo extends Row {
  app_id: string
  order_amount?: number | string
  /** Of a payment that has ended: it was sent, but nobody knows whether the money was taken. */
  isUnanswered?: true
}

/** The services that payments use; `app` of every screen has them all. */
export interface Till {
  api: Api
  device: Device
  events: EventBus
  stage: Stage
  stored: Stored
  users: UserService
}

/** Takes money from the user's wallet. What it takes to do so is loaded with the first payment. */
export class WalletService {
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

/**
 * How long the answer to a payment is waited for. Given up after the usual seven seconds, a slow one would be
 * booked all the same, read as failed, and be paid again.
 */
export const paymentPatience = 60 * 1000

/** Servers and the wallet say it with a number or with a word. */
export function isPaid(result: Row | undefined): boolean {
  return ['0', 'SUCCESS'].includes(String(result?.resultCode))
}
