import type { Api } from './api'
import type { Attempts } from './attempts'
import { autoLoginLimit, schoolMarks, schoolOf, type SchoolTag, type SerInfo } from './deployment'
import type { DictionaryCache } from './dictionary'
import { postJson } from './http'
import type { PermissionService } from './permissions'
import type { Response } from './records'
import { isWelcome, type Session } from './session'
import type { Stored } from './stored'
import { NewDate, timeLeadTime } from './times'
import type { NativeService } from './upgrade'
import type { UserService } from './users'

/** Signs the user in and out. In between, `Session` keeps them signed in. */
export class LoginService {
  constructor(
    private api: Api,
    private stored: Stored,
    private session: Session,
    private users: UserService,
    private dictionary: DictionaryCache,
    private permissions: PermissionService,
    private versions: NativeService,
    private attempts: Attempts,
  ) {}

  /** A user who has signed in before goes straight to the tabs, even offline. */
  async firstScreen(): Promise<'TabsPage' | 'LoginPage'> {
    const stored = [this.stored.get('login_name'), this.stored.get('login_pwd'), this.restoreSchool()]
    return (await Promise.all(stored)).every(Boolean) ? 'TabsPage' : 'LoginPage'
  }

  /** Resolves to the server's answer, or undefined without one. */
  async login(user: string, pwd: string, school: string): Promise<Response | undefined> {
    const { stored } = this
    const isHere = this.api.stay()
    const lastPwd = await stored.get('login_pwd')
    const isSameName =
      user === (await stored.get('login_name')) && school === (await stored.get('login_school'))
    if (!isHere()) return undefined // the user has cleared their data on the login screen meanwhile
    // The user only signs in again. The browser's other tabs go on, because a form may be open there.
    if (lastPwd && isSameName) return this.signIn(user, pwd, school)

    return this.changeUser(async () => {
      // Until the school refuses the new user, its servers may take this browser for theirs, even if no response comes.
      // Without a password, no tab goes on as the last user, not even one that is opened now.
      await stored.remove('login_pwd')
      const answer = await this.signIn(user, pwd, school)
      if (lastPwd && answer && !isWelcome(answer)) await stored.set('login_pwd', lastPwd)
      return answer
    })
  }

  private async signIn(user: string, pwd: string, school: string): Promise<Response | undefined> {
    const isHere = this.api.stay()
    const answer = await this.session.signIn(user, pwd)
    if (answer?.resultCode === 'FORCED_UPGRADE') void this.versions.detectionUpgrade('FORCED_UPGRADE')
    else if (isWelcome(answer)) {
      // A password change leads to the login screen without a logout, so another user may sign in here.
      const isLastUser = await this.isLastUser(user, school)
      if (!isHere()) return undefined
      if (!isLastUser) await this.forgetUser()
      else await this.stored.remove('user_id') // the school may have given the user a new id
      // `autologin` reads these values.
      await this.stored.set('login_name', user)
      await this.stored.set('login_pwd', pwd)
      await this.stored.set('login_school', school)
      await this.restoreSchool()
      const token = answer.otherInfo && answer.otherInfo.dev_token
      if (token) await this.stored.set('login_dev_token', token)
      void this.dictionary.lists.known()
      void this.permissions.servicePermissions.refresh()
      void this.users.load()
      void this.users.acsNumberSeq.refresh()
    }
    return answer
  }

  /** Returns whether the last manual login is too long ago. */
  async isOld(): Promise<boolean> {
    const begin = await this.stored.get('loging_starttime')
    return !!begin && timeLeadTime(begin, NewDate(2)) > autoLoginLimit
  }

  /** Points the API at the stored school's servers and returns the school's code, if the app still knows it. */
  async restoreSchool(): Promise<string | undefined> {
    const number = await this.stored.get('login_school')
    const school = schoolOf(number)
    if (school) {
      this.api.useSchool(school)
      await this.stored.set('school_name', school.name)
    }
    return school && number
  }

  /** Stores the chosen school. Deletes the last user's name, because at this school it may belong to another person. */
  async rememberSchool({ number, name }: SerInfo): Promise<void> {
    const { stored } = this
    await stored.remove('login_name', 'user_number')
    await Promise.all([stored.set('login_school', number), stored.set('school_name', name)])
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

  /** Ends the session, and removes the user's data from storage and memory. */
  clearSysCache(): Promise<void> {
    return this.changeUser(async () => {
      this.session.end()
      await this.forgetUser()
    })
  }

  private async forgetUser(): Promise<void> {
    this.api.endSession() // a late response must not reach the next user
    this.attempts.forget()
    this.users.forget()
    this.permissions.servicePermissions.forget()
    this.dictionary.lists.forget() // the next user may belong to another school
    await this.stored.clearSession()
  }

  /** Ends the session after a password change. The other stored data stays for the next login of the same user. */
  forgetPassword(): Promise<void> {
    return this.changeUser(async () => {
      this.session.end()
      await this.stored.remove('login_pwd')
    })
  }

  /** Stops the browser's other tabs during the change, and makes them start again after it (see `main.ts`). */
  private async changeUser<Result>(change: () => Promise<Result>): Promise<Result> {
    const mark = String(Date.now())
    void this.stored.set('user_change', mark)
    return change().finally(async () => {
      // Another value means that somebody signs in in another tab, which must not start again meanwhile.
      if ((await this.stored.get('user_change')) === mark) await this.stored.remove('user_change')
    })
  }

  /**
   * Returns whether the user is the same as at the last login. The stored name is the user number, but the typed one
   * may be a phone or identity number: then only the account row can tell. If that can't be read, the user counts as
   * another one, who must not get the stored payment key.
   */
  private async isLastUser(typedName: string, school: string): Promise<boolean> {
    if (school !== (await this.stored.get('login_school'))) return false // two schools may use the same user number
    if (typedName === (await this.stored.get('login_name'))) return true
    const lastNumber = await this.stored.get('user_number')
    return !!lastNumber && String((await this.users.readAccount())?.user_number) === lastNumber
  }
}
