import type { Api } from './api'
import { Fact, itself } from './Fact'
import { eq, reading, type Response, type Row } from './records'
import type { Stored } from './stored'
import type { RowOf, Value } from './tables'

/** The account row. */
export type SysUser = RowOf<'userService'>
export type Person = RowOf<'srv_public_person_info_basic_one'>
export type Student = RowOf<'srv_stu_student_info_basic_one'>

export const isStudent = (user?: Pick<SysUser, 'user_type'>) => String(user?.user_type) === '2'

/** The query for the account row of the signed-in user. */
export const ownAccount = reading('userService', undefined, { queryMethod: 'selectByUser' })

/**
 * The signed-in user's records. `user`, `userBasics` and `userStuInfo` are for views: undefined until loaded, and {} if
 * the server has none. Code that needs a record awaits `getSysUserInfo`, `ownStudent` or `ownNumber`.
 */
export class UserService {
  private account = Fact.of(() => this.readOwnAccount(), { as: itself })
  private person = Fact.of(() => this.readOwnPerson(), { as: itself })
  private student = Fact.of(() => this.readOwnStudent(), { as: itself })
  /** The last gate-code number that the gates have seen. Reading it raises the stored counter to it. */
  readonly acsNumberSeq = Fact.of(() => this.getAcsNumberSeq(), { as: itself })
  private loading?: Promise<void>
  /** The school refuses to send the student row. Forms can be sent without it, but fees can't be calculated. */
  isStudentRefused = false

  constructor(
    private api: Api,
    private stored: Stored,
  ) {}

  get user(): SysUser | undefined {
    return this.account.value
  }

  set user(user: SysUser) {
    this.account.set(user)
  }

  get userBasics(): Person | undefined {
    return this.person.value
  }

  get userStuInfo(): Student | undefined {
    return this.student.value
  }

  set userStuInfo(student: Student) {
    this.student.set(student)
  }

  /** Reads the account, then the person, then for students the student row. */
  load(): Promise<void> {
    return (this.loading = this.readRecords())
  }

  /** Reads the account row of the session without caching it. */
  async readAccount(): Promise<SysUser | undefined> {
    return (await this.api.select(ownAccount))?.data?.[0]
  }

  /** Reads the account again; undefined if that fails. If a newer read supersedes this one, its result is returned. */
  async loadUser(): Promise<SysUser | undefined> {
    await this.account.refresh()
    await this.account.settled()
    return this.account.hasFailed ? undefined : this.account.value
  }

  /** Updates the cached account after a write, which saves a read. Does nothing if another user is signed in by now. */
  takeOver(uid: Value, stored: SysUser) {
    if (uid && String(this.user?.uid) === String(uid)) this.user = { ...this.user, ...stored }
  }

  /** Resolves to the account once it is loaded; undefined if that fails. */
  getSysUserInfo(): Promise<SysUser | undefined> {
    return this.account.known()
  }

  /** Resolves to the student row once it is loaded; {} for staff, undefined if that fails. */
  async ownStudent(): Promise<Student | undefined> {
    if (this.userStuInfo) return this.userStuInfo
    await this.loading // `load` reads the student row as its last step
    const user = await this.getSysUserInfo()
    if (!user) return undefined
    return isStudent(user) ? this.student.known() : {}
  }

  /** Returns the `user_number` for reading the user's own rows. Right after login it may have to be loaded first. */
  async ownNumber(): Promise<Value> {
    return (await this.stored.get('user_number')) || (await this.getSysUserInfo())?.user_number
  }

  loadUserByUid(uid: Value): Promise<Response<SysUser> | undefined> {
    return this.api.select(reading('userService', [eq('uid', uid)]))
  }

  /** Returns the signed-in user's public profile. */
  async loadSysUser(): Promise<RowOf<'srv_user_public_info'>> {
    const key = eq('user_number', await this.stored.get('login_name'))
    const answer = await this.api.select(reading('srv_user_public_info', [key]))
    return answer?.data?.[0] ?? {}
  }

  /** Returns the student with this `uid`, or the signed-in one. Only the user's own row is cached. */
  async loadUserStuInfo(uid?: Value): Promise<Response<Student> | undefined> {
    const key = uid ? eq('uid', uid) : eq('user_number', await this.stored.get('user_number'))
    const answer = await this.api.select(reading('srv_stu_student_info_basic_one', [key]))
    const student = answer?.data?.[0]
    if (student && (!uid || String(uid) === String(this.user?.uid))) this.userStuInfo = student
    return answer
  }

  forget() {
    for (const known of [this.account, this.person, this.student, this.acsNumberSeq]) known.forget()
    this.loading = undefined
    this.isStudentRefused = false
  }

  private async readRecords(): Promise<void> {
    const user = await this.loadUser()
    if (!user || !Object.keys(user).length) return
    await this.person.refresh()
    if (isStudent(user)) await this.student.refresh()
  }

  private async readOwnAccount(): Promise<SysUser | undefined> {
    const [user, ownId] = await Promise.all([this.readAccount(), this.stored.get('user_id')])
    if (!user?.user_number) return user // an empty row must not overwrite the stored name, which the next login needs
    // Compares the ids, because the user number may change, for example when an applicant becomes a student.
    if (ownId && user.uid && ownId !== String(user.uid)) {
      this.api.keeper?.distrust() // the server still has the session of another user
      return undefined
    }
    void this.stored.set('user_id', user.uid)
    void this.stored.set('login_name', user.user_number)
    void this.stored.set('user_number', user.user_number)
    void this.stored.set('user_type', user.user_type)
    void this.stored.set('user_disp', user.user_disp)
    return user
  }

  private async readOwnPerson(): Promise<Person | undefined> {
    const user = await this.getSysUserInfo()
    const answer = user && (await this.loadUserPerson(user.id_card))
    return answer?.data && this.rowIn(answer)
  }

  private loadUserPerson(identity_no: Value): Promise<Response<Person> | undefined> {
    return this.api.select(reading('srv_public_person_info_basic_one', [eq('identity_no', identity_no)]))
  }

  private async readOwnStudent(): Promise<Student | undefined> {
    const user = await this.getSysUserInfo()
    const answer = user && (await this.loadUserStuInfo(user.uid))
    this.isStudentRefused = answer?.state === 'FAILURE'
    return this.rowIn(answer)
  }

  private async getAcsNumberSeq(): Promise<number | undefined> {
    const answer = await this.api.post({
      serviceName: 'srv_qrcode_content_select',
      queryMethod: 'select',
      modle: 'third',
    })
    if (!answer) return undefined
    const stored = Number(await this.stored.get('acs_number_seq')) || 0
    const seen = parseInt(answer.data?.[0]?.qrcontent) || 0
    if (seen > stored) await this.stored.set('acs_number_seq', seen)
    return seen
  }

  private rowIn<Found extends Row>(answer: Response<Found> | undefined): Found | undefined {
    if (answer?.state === 'FAILURE') return void this.api.mention(answer.resultMessage)
    return answer && (answer.data?.[0] ?? ({} as Found))
  }
}
