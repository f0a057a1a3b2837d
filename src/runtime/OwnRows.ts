import { markRaw } from 'vue'
import type { Row } from '../backend/records'
import type { Student, SysUser, UserService } from '../backend/users'

/**
 * The signed-in user's account row and student row, for the expressions of one screen. Each is {} until it is known.
 * The first use of a row reads it again if the read at app start got no answer.
 */
export class OwnRows {
  private asked = new Map<'user' | 'student', () => Promise<Row | undefined>>()

  constructor(private users: UserService) {
    return markRaw(this)
  }

  get user(): SysUser {
    this.use('user', () => this.users.getSysUserInfo())
    return this.users.user ?? {}
  }

  get student(): Student {
    this.use('student', () => this.users.ownStudent())
    return this.users.userStuInfo ?? {}
  }

  /** Waits for the rows that the screen uses, and reads missing ones again. Resolves to false if one stays missing. */
  async areKnown(): Promise<boolean> {
    const rows = await Promise.all([...this.asked.values()].map((ask) => ask()))
    return rows.every(Boolean)
  }

  /** Like `areKnown`, but also true if the school refuses the student row: a form can be sent without it. */
  async areSettled(): Promise<boolean> {
    return (await this.areKnown()) || this.users.isStudentRefused
  }

  private use(name: 'user' | 'student', ask: () => Promise<Row | undefined>) {
    if (this.asked.has(name)) return
    this.asked.set(name, ask)
    void ask()
  }
}
