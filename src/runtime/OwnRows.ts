import { markRaw } from 'vue'
import type { Row } from '../backend/records'
import type { Student, SysUser, UserService } from '../backend/users'

/**
 * The signed-in user's rows as the expressions of one screen see them: {} until they are known. The first use of a
 * row asks for it, in case its answer at the start was lost.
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

  /** Waits for the rows that were used, and asks again for a missing one. False when it got no answer. */
  async areKnown(): Promise<boolean> {
    const rows = await Promise.all([...this.asked.values()].map((ask) => ask()))
    return rows.every(Boolean)
  }

  /** The same for a form, which goes on without a student row that the school refuses. */
  async areSettled(): Promise<boolean> {
    return (await this.areKnown()) || this.users.isStudentRefused
  }

  private use(name: 'user' | 'student', ask: () => Promise<Row | undefined>) {
    if (this.asked.has(name)) return
    this.asked.set(name, ask)
    void ask()
  }
}
