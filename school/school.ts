// One school: its rows, files, sessions and the messages it has sent.
import { randomInt, randomUUID } from 'node:crypto'
import type { Area, Ask, Process } from './area'
import type { Plan } from './control'
import { Refusal, type Row } from './query'
import type { SchoolInfo } from './schools'
import { Store } from './store'
import { catchUp } from './workflow'

const areas = import.meta.glob<(school: SchoolInfo) => Area>('./areas/*.ts', {
  eager: true,
  import: 'default',
})

const fiveMinutes = 5 * 60 * 1000
/** Within five minutes. The sixth try is refused, even if it is right: most passwords and codes have only six digits. */
const triesAllowed = 5

/** The name under which `tries` keeps the wrong login passwords of a user. */
export const triesOf = ({ user_number }: Row) => `password of ${user_number}`

export class School {
  store!: Store
  services = new Map<string, (ask: Ask) => Row | undefined>()
  paths = new Map<string, (ask: Ask) => Row>()
  rights = new Map<string, (user: Row) => boolean>()
  processes = new Map<string, Process>()
  anonymous = new Set<string>()
  /** Session id to user number; a session is valid on all three servers. */
  sessions = new Map<string, string>()
  files = new Map<string, { type: string; bytes: Buffer }>()
  messages: { phone: string; code: string; text: string; time: number }[] = []
  pictureCodes = new Map<string, string>()
  /** The times of tries that can't be repeated at will, such as wrong passwords, by what was tried. */
  tries = new Map<string, number[]>()
  /** The users whose masked phone number was asked for, to reset a password. The key is a browser's cookie. */
  asked = new Map<string, string>()
  requests: Row[] = []
  plans: Plan[] = []
  manner = { delay: 0, closed: false, garbled: false }

  /** `before` is the previous instance, after a hot reload. */
  constructor(
    readonly info: SchoolInfo,
    before?: School,
  ) {
    if (before) {
      const { sessions, files, messages, pictureCodes, tries, asked, requests, plans, manner } = before
      Object.assign(this, { sessions, files, messages, pictureCodes, tries, asked, requests, plans, manner })
    }
    this.open(before?.store)
  }

  /** Restores the seed rows; sessions are kept. */
  reset() {
    Object.assign(this, { messages: [], requests: [], tries: new Map() })
    this.haveGoodDay()
    this.open()
  }

  /** Ends all planned failures and delays. */
  haveGoodDay() {
    this.plans = []
    this.manner = { delay: 0, closed: false, garbled: false }
  }

  private open(before?: Store) {
    const brought = Object.values(areas).map((area) => area(this.info))
    this.store = new Store(brought, before)
    const all = <T>(key: 'services' | 'paths' | 'rights' | 'processes') =>
      new Map(brought.flatMap((area) => Object.entries(area[key] ?? {}))) as Map<string, T>
    this.services = all('services')
    this.paths = all('paths')
    this.rights = all('rights')
    this.processes = all('processes')
    this.anonymous = new Set(brought.flatMap((area) => area.anonymous ?? []))
    catchUp(this)
  }

  get serviceNames(): string[] {
    return [...this.store.names, ...this.services.keys()]
  }

  account(user_number: unknown): Row | undefined {
    return this.store.rows('userService').find((row) => row.user_number === user_number)
  }

  /**
   * Returns the account that somebody has named to sign in: by its user number, identity-card number or mobile number. For
   * columns that show a name, `account` is right: there, users could find out whose identity number they have guessed.
   */
  accountToSignIn(name: unknown): Row | undefined {
    if (!name) return undefined // an empty name would match an account that lacks one of these columns
    const rows = this.store.rows('userService')
    const having = (column: string) => rows.find((row) => row[column] === name)
    return having('user_number') ?? having('id_card') ?? having('mobile') // last, because users type their own
  }

  /** Passwords are stored apart from the accounts, which everybody may read. */
  passwordOf(user: Row): Row {
    return this.store.rows('passwords').find((row) => row.user_number === user.user_number)!
  }

  userOf(session: string | undefined): Row | undefined {
    return this.account(this.sessions.get(session ?? ''))
  }

  /** Sets a new login password, and ends the sessions that somebody may have opened with the old one. */
  setPassword(user: Row, password: unknown, current?: string) {
    this.passwordOf(user).password = password
    this.tries.delete(triesOf(user)) // most users try several old ones before they ask for a new one
    for (const [session, user_number] of this.sessions) {
      if (user_number === user.user_number && session !== current) this.sessions.delete(session)
    }
  }

  signIn(user: Row): string {
    const session = randomUUID()
    this.sessions.set(session, user.user_number as string)
    return session
  }

  /** Sends a code by SMS. */
  sendCode(phone: string) {
    this.countTry(`SMS to ${phone}`, '验证码发送过于频繁，请稍候再试')
    const code = String(randomInt(100000, 1000000))
    this.sendText(phone, `您的验证码是 ${code}，5分钟内有效。`, code)
  }

  /** Prints a text in the terminal, in place of an SMS. */
  sendText(phone: string, message: string, code = '') {
    const text = `【${this.info.name}】${message}`
    this.messages.push({ phone, code, text, time: Date.now() })
    console.log(`\n  短信 → ${phone}\n  ${text}\n`)
  }

  /** Checks an SMS code, and uses it up. Only the latest code for a phone is valid. */
  spendCode(phone: unknown, code: unknown): boolean {
    const message = this.messages.findLast((one) => one.phone === phone && one.code)
    const isRight = !!message && message.code === code && Date.now() - message.time < fiveMinutes
    if (!this.guess(`code for ${phone}`, isRight)) return false
    message!.code = ''
    return true
  }

  /** Returns whether a password or code is right. After several wrong ones, no more are compared for some minutes. */
  guess(what: string, isRight: boolean): boolean {
    this.countTry(what, '错误次数过多，请5分钟后再试')
    if (isRight) this.tries.delete(what)
    return isRight
  }

  private countTry(what: string, message: string) {
    const recent = (this.tries.get(what) ?? []).filter((time) => Date.now() - time < fiveMinutes)
    if (recent.length >= triesAllowed) throw new Refusal(message)
    this.tries.set(what, [...recent, Date.now()])
  }
}
