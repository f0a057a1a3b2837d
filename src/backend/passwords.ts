// Requests that change or reset a password. Only the change by a signed-in user needs a session.
import type { Api } from './api'
import { longPatience } from './http'
import { eq, outcomeText, reading, textOf, type Response, type Row } from './records'
import type { Value } from './tables'

/** Shown if a new password gets no response. A retry would fail if the first try has succeeded. */
export const mayHold = '没有收到答复，新密码可能已经生效'

/** Without a response, shows the toast `silence` and resolves to undefined. A refusal always has a `resultMessage`. */
export async function askPasswordServer(
  api: Api,
  url: string,
  body: Row,
  silence = '请求服务器异常,请稍候在试!',
): Promise<Response | undefined> {
  const answer = await api.post_url(url, body, longPatience)
  if (!answer?.state) return void api.presentToast(silence)
  return { ...answer, resultMessage: outcomeText(answer) }
}

/** Returns the phone number on record, which may be empty, or the error text. */
export async function findPhone(
  api: Api,
  user_number: Value,
): Promise<{ mobile: string } | { trouble: string; isUnanswered?: boolean }> {
  const query = reading('user_forget_password', [eq('user_number', user_number)])
  const answer = user_number ? await api.postVersion(query) : undefined
  if (!answer?.data) {
    return { trouble: answer?.resultMessage || '获取用户信息异常,请稍候在试!', isUnanswered: !answer }
  }
  const [account] = answer.data
  return account
    ? { mobile: textOf(account.mobile) }
    : { trouble: '没有查询到用户信息，请确认用户名是否正确!' }
}

/** Requests a verification code by SMS. */
export async function sendCode(api: Api, phone_no: string, more?: Row): Promise<Response | undefined> {
  if (!phone_no) return void api.presentToast('请输入手机号!')
  return askPasswordServer(api, `${api.url}/anonymous/qvtch/authCode`, {
    queryMethod: 'add',
    interfaceName: 'add',
    serviceName: 'srv_sys_send_message',
    data: [{ ...more, phone_no }],
  })
}
