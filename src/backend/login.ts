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

/** Signs the user in and out. In between, `Session` keeps him signed in. */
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
    const isHere = this.api.stay()
    const answer = await this.session.signIn(user, pwd)
    if (answer?.resultCode === 'FORCED_UPGRADE') void this.versions.detectionUpgrade('FORCED_UPGRADE')
    else if (isWelcome(answer)) {
      // A password change leads to the login screen without a logout, so another user may sign in here.
      const isLastUser = await this.isLastUser(user, school)
      if (!isHere()) return undefined // the user has cleared the login screen meanwhile
      if (!isLastUser) await this.forgetUser()
      else await this.stored.remove('user_id') // the school may have given him another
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

  /** Whether the last login by hand lies too far back. */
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

  /** A school is remembered before anybody has signed in there: the next one to do so is not the last user. */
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
  async clearSysCache(): Promise<void> {
    this.session.end()
    await this.forgetUser()
  }

  private async forgetUser(): Promise<void> {
    this.api.endSession() // no answer to him may reach the next user
    this.attempts.forget()
    this.users.forget()
    this.permissions.servicePermissions.forget()
    this.dictionary.lists.forget() // the next user may belong to another school
    await this.stored.clearSession()
  }

  /** The stored password is no longer valid. What else is stored stays for the same user's next login. */
  async forgetPassword(): Promise<void> {
    this.session.end()
    await this.stored.remove('login_pwd')
  }

  /**
   * The stored name is the user number, while the typed one may be a phone or identity number: then only the
   * account row can tell. Without that row the user counts as somebody else, who must not get the payment key.
   */
  private async isLastUser(typedName: string, school: string): Promise<boolean> {
    if (school !== (await this.stored.get('login_school'))) return false // schools reuse each other's user numbers
    if (typedName === (await this.stored.get('login_name'))) return true
    const lastNumber = await this.stored.get('user_number')
    return !!lastNumber && String((await this.users.readAccount())?.user_number) === lastNumber
  }
}
