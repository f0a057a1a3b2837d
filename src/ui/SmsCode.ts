import { reactive } from 'vue'
import type { Response } from '../backend/records'
import type { Services } from '../backend/services'

/** A code that comes by SMS and is typed in. A screen gets one; for another the user opens it again. */
export class SmsCode {
  mobile = ''
  vercode = ''
  isSent = false

  /** `ask` has the school send the code; it gives nothing when there was no answer, or nobody to send it to. */
  constructor(
    private app: Pick<Services, 'api'>,
    private ask: (mobile: string) => Promise<Response | undefined>,
  ) {
    return reactive(this) as this
  }

  async sendCode(): Promise<void> {
    const answer = await this.ask(this.mobile)
    if (!answer) return
    this.isSent = answer.state === 'SUCCESS'
    this.app.api.presentToast(this.isSent ? '获取验证码成功!' : '获取验证码失败!')
  }
}
