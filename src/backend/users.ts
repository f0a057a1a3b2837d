import { shallowReactive } from 'vue'
import type { Api } from './api'
import { eq, reading, type Response, type Row } from './records'
import type { Stored } from './stored'

/** The account row. */
export interface SysUser extends Row {
  uid?: string
  user_number?: string
  user_disp?: string
  user_type?: string | number
  real_name?: string
  dept_name?: string
  mobile?: string
  photo_url?: string
}
export const isStudent = (user?: Pick<SysUser, 'user_type'>) => String(user?.user_type) === '2'

/** The signed-in user's records. Each is undefined until it is loaded, and {} when the server has none. */
export class UserService {
  user?: SysUser = undefined
  userBasics?: Row = undefined
  userStuInfo?: Row = undefined

  constructor(
    private api: Api,
    private stored: Stored,
  ) {
    return shallowReactive(this)
  }

  /** Reads the account, then the person, then for students the student row. */
  async load(): Promise<void> {
    const user = await this.loadUser()
    if (!user || !Object.keys(user).length) return

    const person = await this.loadUserPerson(user.id_card)
    if (!person) return
    if (person.state === 'FAILURE') this.api.mention(person.resultMessage)
    else this.userBasics = person.data?.[0] ?? {}

    if (!isStudent(user)) return
    const student = await this.loadUserStuInfo(user.uid)
    if (student?.state === 'FAILURE') this.api.mention(student.resultMessage)
    else if (student) this.userStuInfo = student.data?.[0] ?? {}
  }

  /** The account row of the session, without keeping it. */
  async readAccount(): Promise<SysUser | undefined> {
    const answer = await this.api.post(reading('userService', undefined, { queryMethod: 'selectByUser' }))
    return answer?.data?.[0]
  }

  async loadUser(): Promise<SysUser | undefined> {
    const user = await this.readAccount()
    if (!user) return undefined
    this.user = user
    if (!user.user_number) return user // an empty row must not blank the name that the next start signs in with
    void this.stored.set('user_id', user.uid)
    void this.stored.set('login_name', user.user_number)
    void this.stored.set('user_number', user.user_number)
    void this.stored.set('user_type', user.user_type)
    void this.stored.set('user_disp', user.user_disp)
    return user
  }

  async getSysUserInfo(): Promise<SysUser | undefined> {
    return this.user ?? this.loadUser()
  }

  /** The `user_number` for reading the user's own rows. Right after login it may have to be loaded first. */
  async ownNumber(): Promise<string | undefined> {
    return (await this.stored.get('user_number')) || (await this.getSysUserInfo())?.user_number
  }

  loadUserByUid(uid: string): Promise<Response | undefined> {
    return this.one('userService', 'uid', uid)
  }

  /** The signed-in user's public profile. */
  async loadSysUser(): Promise<Row> {
    const answer = await this.one('srv_user_public_info', 'user_number', await this.stored.get('login_name'))
    return answer?.data?.[0] ?? {}
  }

  async loadUserPerson(identity_no: string | undefined): Promise<Response | undefined> {
    const answer = await this.one('srv_public_person_info_basic_one', 'identity_no', identity_no)
    return answer?.data && answer
  }

  /** The student with this `uid`, or the signed-in one. Only the user's own row is cached. */
  async loadUserStuInfo(uid?: string): Promise<Response | undefined> {
    const service = 'srv_stu_student_info_basic_one'
    const answer = uid
      ? await this.one(service, 'uid', uid)
      : await this.one(service, 'user_number', await this.stored.get('user_number'))
    const student = answer?.data?.[0]
    if (student && (!uid || String(uid) === String(this.user?.uid))) this.userStuInfo = student
    return answer
  }

  /** Raises the stored gate-code counter to the last number that the gates have seen. */
  async getAcsNumberSeq(): Promise<void> {
    const answer = await this.api.post({
      serviceName: 'srv_qrcode_content_select',
      queryMethod: 'select',
      modle: 'third',
    })
    const stored = Number(await this.stored.get('acs_number_seq')) || 0
    const seen = parseInt(answer?.data?.[0]?.qrcontent)
    if (seen > stored) await this.stored.set('acs_number_seq', seen)
  }

  forget() {
    this.user = this.userBasics = this.userStuInfo = undefined
  }

  private async one(service: string, colName: string, value: unknown): Promise<Response | undefined> {
    if (!value) return { data: [] } // the server ignores an empty condition and would send other users
    return this.api.select(reading(service, [eq(colName, value)]))
  }
}
