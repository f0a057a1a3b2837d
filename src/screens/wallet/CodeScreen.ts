import { loadUserCard } from '../../campus/people/userCard'
import { WalletScreen } from './WalletScreen'

/** The base of screens that show the user's card and a QR code that expires. */
export abstract class CodeScreen extends WalletScreen {
  /** The text of the QR code. */
  createdCode = ''
  private endTime = Infinity
  private isLeave = false

  protected abstract makeCode(): Promise<void>
  protected abstract onExpired(): unknown

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.load())
    // Polls the clock, because timers pause while the phone sleeps. A hidden screen's code is not renewed.
    this.every(2000, () => {
      if (this.isLeave || Date.now() < this.endTime) return
      this.endTime = Infinity
      this.onExpired()
    })
    // Money moves by a code without this phone being told.
    this.atEnd(() => this.createdCode && this.app.events.publish('to_update_balance'))
  }

  override ionViewWillEnter() {
    this.isLeave = false
  }

  override ionViewDidLeave() {
    this.isLeave = true
  }

  private async load(): Promise<boolean> {
    void loadUserCard(this.app, 'user_number')
    await this.makeCode()
    return !!this.createdCode
  }

  protected showFor(seconds: number, code: string) {
    this.createdCode = code
    this.endTime = Date.now() + seconds * 1000
  }
}
