import { reactive } from 'vue'
import { textOf, type Response } from '../../backend/records'
import type { Services } from '../../backend/services'

/** An SMS verification code. A screen sends only one; for another the user reopens the screen. */
export class SmsCode {
  mobile = ''
  vercode = ''
  isSent = false

  /** `ask` requests the code; it resolves to undefined without an answer or a phone number. */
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
    // A refusal's reason matters: the school sends no code to a number that it doesn't know.
    const failure = `获取验证码失败!${textOf(answer.resultMessage)}`
    this.app.api.presentToast(this.isSent ? '获取验证码成功!' : failure)
  }
}
