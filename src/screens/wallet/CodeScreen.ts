import { itself } from '../../backend/Fact'
import { loadUserCard } from '../../campus/people/userCard'
import { WalletScreen } from './WalletScreen'

export interface PayCode {
  /** The content of the QR code. */
  text: string
  /** How long the code is valid. */
  seconds: number
  /** Shown as a bar code too. */
  key?: string
}

/** The base of screens that show the user's card and a QR code that expires. */
export abstract class CodeScreen extends WalletScreen {
  abstract title: string
  abstract hint: string
  code = this.shows((_: void, isWanted) => this.readCode(isWanted), {
    as: itself,
    onAnswer: (code) => (this.endTime = code ? Date.now() + code.seconds * 1000 : Infinity),
  })
  private endTime = Infinity
  private isLeave = false

  protected abstract makeCode(isWanted: () => boolean): Promise<PayCode | undefined>
  protected abstract onExpired(): unknown

  override ionViewDidLoad() {
    // Polls the clock, because timers pause while the phone sleeps. A hidden screen's code is not renewed.
    this.every(2000, () => {
      if (this.isLeave || Date.now() < this.endTime) return
      this.endTime = Infinity
      this.onExpired()
    })
    // The balance may have changed: this phone is not notified when somebody uses the code.
    this.atEnd(() => this.code.isKnown && this.app.events.publish('to_update_balance'))
  }

  override ionViewWillEnter() {
    this.isLeave = false
  }

  override ionViewDidLeave() {
    this.isLeave = true
  }

  private readCode(isWanted: () => boolean): Promise<PayCode | undefined> {
    if (!this.code.isKnown) void loadUserCard(this.app, 'user_number')
    return this.makeCode(isWanted)
  }
}
