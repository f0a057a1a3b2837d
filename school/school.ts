// One school: its rows, files, sessions and the messages it has sent.
import { randomInt, randomUUID } from 'node:crypto'
import type { Area, Ask, Process } from './area'
import type { Plan } from './control'
import type { Row } from './query'
import type { SchoolInfo } from './schools'
import { Store } from './store'
import { catchUp } from './workflow'

const areas = import.meta.glob<(school: SchoolInfo) => Area>('./areas/*.ts', {
  eager: true,
  import: 'default',
})

const fiveMinutes = 5 * 60 * 1000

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
  requests: Row[] = []
  plans: Plan[] = []
  manner = { delay: 0, closed: false, garbled: false }

  /** `before` is the previous instance, after a hot reload. */
  constructor(
    readonly info: SchoolInfo,
    before?: School,
  ) {
    if (before) {
      const { sessions, files, messages, pictureCodes, requests, plans, manner } = before
      Object.assign(this, { sessions, files, messages, pictureCodes, requests, plans, manner })
    }
    this.open(before?.store)
  }

  /** Restores the seed rows; sessions are kept. */
  reset() {
    Object.assign(this, { messages: [], requests: [] })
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

  /** Returns the account with this user number, mobile number or identity-card number. */
  account(name: unknown): Row | undefined {
    if (!name) return undefined // an empty name would match an account that lacks one of these columns
    const names = ['user_number', 'mobile', 'id_card']
    return this.store.rows('userService').find((row) => names.some((column) => row[column] === name))
  }

  /** Passwords are stored apart from the accounts, which everybody may read. */
  passwordOf(user: Row): Row {
    return this.store.rows('passwords').find((row) => row.user_number === user.user_number)!
  }

  userOf(session: string | undefined): Row | undefined {
    return this.account(this.sessions.get(session ?? ''))
  }

  signIn(user: Row): string {
    const session = randomUUID()
    this.sessions.set(session, user.user_number as string)
    return session
  }

  /** Prints a code in the terminal, in place of an SMS. */
  sendCode(phone: string) {
    const code = String(randomInt(100000, 1000000))
    const text = `【${this.info.name}】您的验证码是 ${code}，5分钟内有效。`
    this.messages.push({ phone, code, text, time: Date.now() })
    console.log(`\n  短信 → ${phone}\n  ${text}\n`)
  }

  /** Checks an SMS code, and uses it up. Only the latest code for a phone is valid. */
  spendCode(phone: unknown, code: unknown): boolean {
    const message = this.messages.findLast((one) => one.phone === phone)
    if (!message?.code || message.code !== code || Date.now() - message.time > fiveMinutes) return false
    message.code = ''
    return true
  }
}
