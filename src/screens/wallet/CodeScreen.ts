import { loadUserCard } from '../../ui/userCard'
import { WalletScreen } from './WalletScreen'

/** A screen that shows a code, under the card of the user who shows it. The code has an end. */
export abstract class CodeScreen extends WalletScreen {
  /** The text of the QR code. */
  createdCode = ''
  isLoading = true
  private endTime = Infinity
  private isLeave = false

  protected abstract makeCode(): Promise<void>
  protected abstract onExpired(): unknown

  override ionViewDidLoad() {
    void this.load()
    // By the clock: timers stand still while the phone sleeps. What nobody sees is left as it is until it shows.
    this.every(2000, () => {
      if (this.isLeave || Date.now() < this.endTime) return
      this.endTime = Infinity
      this.onExpired()
    })
  }

  override ionViewWillEnter() {
    this.isLeave = false
  }

  override ionViewWillLeave() {
    this.isLeave = true
  }

  async load() {
    this.isLoading = true
    void loadUserCard(this.app)
    await this.makeCode()
    this.isLoading = false
  }

  protected showFor(seconds: number, code: string) {
    this.createdCode = code
    this.endTime = Date.now() + seconds * 1000
  }
}
