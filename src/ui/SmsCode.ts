import { reactive } from 'vue'
import type { Api } from '../backend/api'
import type { Response } from '../backend/records'

/** A code that comes by SMS and is typed in. A screen gets one; for another the user opens it again. */
export class SmsCode {
  vercode = ''
  /** No code has been sent yet. */
  isSend = true
  sendCode: () => Promise<void>

  /** `ask` has the school send the code; it gives nothing when there was no answer, or nobody to send it to. */
  constructor(api: Api, ask: () => Promise<Response | undefined>) {
    const code = reactive(this) as this
    this.sendCode = async () => {
      const answer = await ask()
      if (!answer) return
      code.isSend = answer.state !== 'SUCCESS'
      api.presentToast(code.isSend ? '获取验证码失败!' : '获取验证码成功!')
    }
    return code
  }
}
