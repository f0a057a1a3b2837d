// Signing in with the account that another app hands over when it starts this one. Nothing calls this entry.
import type { LaunchExtras } from '../device/device'
import { schoolOf } from './deployment'
import type { Response } from './records'
import type { Services } from './services'

/** The server's answer; {} if there was no account to try; undefined if the user declined or there was no response. */
type Outcome = Partial<Response> | undefined

export async function loginServiceInit(app: Services): Promise<Outcome> {
  const { launch } = app.device
  if (!launch) return autoLogin(app, await storedAccount(app))
  const extras = await launch.extras()
  return extras ? handleLogin(app, extras) : {}
}

/** Asks before another account takes the place of the stored one. */
export async function handleLogin(app: Services, extras: LaunchExtras): Promise<Outcome> {
  const stored = await storedAccount(app)
  if (!isComplete(extras)) return autoLogin(app, stored)

  const isSameUser = [stored.user_number, await app.stored.get('user_number')].includes(extras.user_number)
  if (isComplete(stored) && !isSameUser && !(await confirmSwitch(app))) return undefined
  return autoLogin(app, extras)
}

export async function autoLogin({ api, login }: Services, account: LaunchExtras): Promise<Outcome> {
  if (!isComplete(account)) return {}
  const school = schoolOf(account.school)
  if (school) api.useSchool(school)
  const answer = await login.login(account.user_number, account.pwd, account.school)
  // Only a successful login stores the new school. After a failed one, this goes back to the stored school, so that the
  // stored password is not sent to the new one.
  await login.restoreSchool()
  return answer
}

async function storedAccount({ stored }: Services): Promise<LaunchExtras> {
  return {
    user_number: await stored.get('login_name'),
    pwd: await stored.get('login_pwd'),
    school: await stored.get('login_school'),
  }
}

function isComplete(account: LaunchExtras): account is Required<LaunchExtras> {
  return !!(account.user_number && account.pwd && account.school)
}

function confirmSwitch({ api, device }: Services): Promise<boolean> {
  // The splash screen is still visible and would cover the question.
  device.shell.hideSplash()
  device.shell.defaultStatusBar()
  const message = '您的启动账号与当前登陆账号不一致,要帐号切换吗?'
  return api.alertTips({ title: '提示信息', message, yestext: '确定' })
}
