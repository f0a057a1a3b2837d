import { loadUserCard } from '../../ui/userCard'
import { WalletScreen } from './WalletScreen'

/** A screen that shows a code, under the card of the user who shows it. The code has an end. */
export abstract class CodeScreen extends WalletScreen {
  /** The text of the QR code. */
  createdCode = ''
  private endTime = Infinity

  protected abstract makeCode(): Promise<void>
  protected abstract onExpired(): unknown

  override ionViewDidLoad() {
    void this.makeCode()
    void loadUserCard(this.app)
    // By the clock: timers stand still while the phone sleeps.
    this.every(2000, () => {
      if (Date.now() < this.endTime) return
      this.endTime = Infinity
      this.onExpired()
    })
  }

  protected showFor(seconds: number, code: string) {
    this.createdCode = code
    this.endTime = Date.now() + seconds * 1000
  }
}
