import type { Device } from '../device/device'
import type { Api } from './api'
import type { Attempts } from './attempts'
import { schoolMarks, schoolOf, type SchoolTag } from './deployment'
import type { DictionaryCache } from './dictionary'
import { patience, postJson } from './http'
import type { PermissionService } from './permissions'
import type { Response, Row } from './records'
import type { Stored } from './stored'
import type { NativeService } from './upgrade'
import type { UserService } from './users'

/** Signs the user in, keeps the session alive and ends it. */
export class LoginService {
  constructor(
    private api: Api,
    private stored: Stored,
    private device: Device,
    private users: UserService,
    private dictionary: DictionaryCache,
    private permissions: PermissionService,
    private versions: NativeService,
    private attempts: Attempts,
  ) {}

  /** Resolves to the server's answer, or undefined without one. */
  async login(user: string, pwd: string, school: string): Promise<Response | undefined> {
    const answer = await this.signOn('/qvsyslogin', user, pwd)
    if (answer?.resultCode === 'FORCED_UPGRADE') void this.versions.detectionUpgrade('FORCED_UPGRADE')
    else if (answer?.state === 'SUCCESS') {
      const spread = this.regSsoCookie(answer.qvssocookieid).then(() => true)
      // A password change leads to the login screen without a logout, so another user may sign in here.
      const isLastUser = await this.api.whileHere(this.isLastUser(user, school, spread))
      if (isLastUser === undefined) return undefined // the user has cleared the login screen meanwhile
      if (!isLastUser) await this.clearSysCache()
      void this.api.whileHere(spread).then((isHere) => (isHere ? this.loadUserData() : undefined))
      // `autologin` reads these values.
      await this.stored.set('login_name', user)
      await this.stored.set('login_pwd', pwd)
      await this.stored.set('login_school', school)
      await this.restoreSchool()
      const token = answer.otherInfo && answer.otherInfo.dev_token
      if (token) await this.stored.set('login_dev_token', token)
    }
    return answer
  }

  /** Signs in again in the background; true when the user's data can be read. */
  async autologin(): Promise<boolean> {
    const [name, pwd] = await Promise.all([this.stored.get('login_name'), this.stored.get('login_pwd')])
    const answer = await this.signOn('/qvsyslogin?api', name ?? '', pwd ?? '')
    if (answer?.state !== 'SUCCESS') return false
    await this.restoreSchool()
    await this.regSsoCookie(answer.qvssocookieid)
    return true
  }

  /**
   * Registers the session cookie with every server of the school, and waits for the main one until the usual
   * timeout. The requests themselves run on: a slow server needs the cookie too.
   */
  async regSsoCookie(cookie: string | undefined): Promise<void> {
    const { url, thirdUrl, payUrl, o2oUrl } = this.api
    const [main] = [url, thirdUrl, payUrl, o2oUrl].map(async (base) => {
      const target = `${base}/setssldomiancookie?QVSSOCOOKIEID=${encodeURIComponent(cookie ?? '')}`
      if (target.includes('localhost')) return
      // The error is not logged: it could quote the address, which holds the cookie.
      await postJson(target, {}).catch(() => console.warn(`${base} did not confirm the session`))
    })
    let timer: ReturnType<typeof setTimeout> | undefined
    await Promise.race([main, new Promise((giveUp) => (timer = setTimeout(giveUp, patience)))])
    clearTimeout(timer)
  }

  /** Points the API at the stored school's servers and returns the school's code, if one is stored. */
  async restoreSchool(): Promise<string | undefined> {
    const number = await this.stored.get('login_school')
    const school = schoolOf(number)
    if (school) {
      this.api.useSchool(school)
      await this.stored.set('school_name', school.name)
    }
    return number
  }

  async getSchool(): Promise<SchoolTag | undefined> {
    const code = (await this.stored.get('login_school'))?.toLowerCase()
    const tags = Object.keys(schoolMarks) as SchoolTag[]
    return code ? tags.find((tag) => schoolMarks[tag].some((mark) => code.includes(mark))) : undefined
  }

  /** Signs the user out. The local session is cleared even when the server is unreachable. */
  async exitSys(): Promise<void> {
    await this.clearSysCache()
    void postJson(`${this.api.ssoUrl}/qvsysexit`, {}).catch(() => {})
  }

  /** Removes the user's data from storage and memory. */
  async clearSysCache(): Promise<void> {
    this.api.endSession()
    this.attempts.forget()
    this.users.forget()
    this.permissions.forget()
    this.dictionary.forget()
    await this.stored.clearSession()
  }

  /**
   * The stored name is the user number, while the typed one may be a phone or identity number: then only the
   * account row can tell. Without that row the user counts as somebody else, who must not get the payment key.
   */
  private async isLastUser(typedName: string, school: string, spread: Promise<unknown>): Promise<boolean> {
    if (school !== (await this.stored.get('login_school'))) return false // schools reuse each other's user numbers
    if (typedName === (await this.stored.get('login_name'))) return true
    const lastNumber = await this.stored.get('user_number')
    if (!lastNumber) return false
    await spread
    return String((await this.users.readAccount())?.user_number) === lastNumber
  }

  private async loadUserData(): Promise<void> {
    await Promise.all([
      this.dictionary.load(),
      this.permissions.load(),
      this.users.load(),
      this.users.getAcsNumberSeq(),
    ])
  }

  private signOn(path: string, user: string, pwd: string): Promise<Response | undefined> {
    const request = this.loginQuery(user, pwd).then((query) =>
      postJson<Response>(this.api.ssoUrl + path, query),
    )
    return this.api.whileHere(request).catch(() => undefined) // unlogged: an error could quote the request
  }

  private async loginQuery(user_number: string, pwd: string): Promise<Row> {
    const dev_token = (await this.stored.get('login_dev_token')) ?? null
    const { platform, shell } = this.device
    if (platform === 'web') return { user_number, pwd, dev_token }
    return {
      user_number,
      channel_id: (await this.stored.get('userPushChannelid')) ?? null,
      dev_addr: await shell.deviceId(),
      imsi: '',
      device_type: platform === 'ios' ? '4' : '3',
      version: await shell.versionCode(),
      pwd,
      dev_token,
    }
  }
}
