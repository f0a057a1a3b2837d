// The demo school, its people's phones and a bad network between them, in one process. Time passes only when the test
// lets it, and all chance comes from one seed: what has happened in a world happens in it again.
import { it, vi } from 'vitest'
import type { Ask } from '../school/area'
import { Refusal, type Query } from '../school/query'
import { School } from '../school/school'
import { schools, type SchoolInfo } from '../school/schools'
import { serve } from '../school/services'
import type { Row } from '../src/backend/records'
import { Phone } from './Phone'

/**
 * Lives through a few worlds, each with another seed. `WORLDS=500 npx vitest run worlds/meals` tries many more, and
 * `FROM=17` begins with that one.
 */
export function worlds(live: (world: World) => Promise<void>, at: readonly SchoolInfo[] = schools) {
  const first = Number(process.env.FROM ?? 1)
  const seeds = Array.from({ length: Number(process.env.WORLDS ?? 10) }, (_, index) => first + index)
  it.each(seeds)('world %i', { timeout: 60_000 }, async (seed) => {
    const world = new World(seed, at)
    await live(world)
      .catch((error) => world.explain(error))
      .finally(() => world.end())
  })
}

/** What becomes of a request, after how many milliseconds. What has no time never happens. */
interface Fate {
  arrives?: number
  /** After its arrival. */
  answered?: number
  /** Without that, and without an answer, the app waits in vain. */
  breaks?: number
}

export class World {
  readonly dice: Dice
  readonly school: School
  isNetworkBad = false
  private apps = new Map<string, { phone: Phone; life: AbortSignal }>()
  private underWay = 0
  private story: string[] = []

  constructor(
    readonly seed: number,
    at: readonly SchoolInfo[],
  ) {
    this.dice = new Dice(seed)
    vi.useFakeTimers({
      now: new Date('2026-05-11T02:00:00Z'),
      toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
    })
    this.school = new School(this.dice.pick(at))
    vi.stubGlobal('fetch', (address: string, init?: RequestInit) => this.carry(address, init))
    vi.spyOn(console, 'warn').mockImplementation(() => {}) // the app notes each request that gets lost
  }

  async end() {
    for (const { phone } of this.apps.values()) phone.kill()
    await this.pass(60_000) // queues that all apps of this process share must be free for the next world
    vi.restoreAllMocks()
    vi.unstubAllGlobals()
    vi.useRealTimers()
  }

  phone(user_number: string): Phone {
    return new Phone(this, this.school.account(user_number)!)
  }

  /** An address of the school for one app until its end, which tells whose requests come. */
  connect(phone: Phone, life: AbortSignal): string {
    const address = `http://app${this.apps.size}`
    this.apps.set(address, { phone, life })
    return address
  }

  async pass(milliseconds: number) {
    await vi.advanceTimersByTimeAsync(milliseconds)
    await new Promise<void>((resolve) => setImmediate(resolve)) // bodies of answers are read in real time
  }

  /** Lets time pass until the work is done, or somebody's patience ends. */
  async until<Result>(work: Result, patience = 10 * 60_000): Promise<Awaited<Result> | undefined> {
    let isDone = false
    const end = Promise.resolve(work).finally(() => (isDone = true))
    end.catch(() => {}) // it is thrown below, if anybody still waits
    for (let passed = 0; !isDone && passed < patience; passed += 50) await this.pass(50)
    return isDone ? end : undefined
  }

  /** Until no request is under way any more, also none that the app has given up. */
  async calm() {
    await this.pass(100)
    while (this.underWay) await this.pass(100)
    await this.pass(1500)
  }

  /** The school's rows with these columns. Ask again after a write: a refused one puts copies in their place. */
  rows(table: string, columns: Row = {}): Row[] {
    return this.school.store.rows(table).filter(having(columns))
  }

  /** The newest of them. */
  row(table: string, columns: Row): Row {
    return this.rows(table, columns).at(-1)!
  }

  /** In WeChat the user pays or cancels. It tells the school by itself, but not always the app. */
  async payByWechat(prepay_id: string): Promise<'unknown' | void> {
    const { dice, school } = this
    if (dice.chance(0.2)) throw new Error('cancelled')
    this.underWay++
    const isTold = after(dice.upTo(5000)).then(() => {
      this.underWay--
      const ask = { school, user: {}, query: { prepay_id }, data: {}, url: new URL('http://wechat') }
      school.paths.get('/anonymous/wechat/notify')!(ask)
    })
    return dice.chance(0.3) ? 'unknown' : isTold
  }

  note({ user }: Phone, text: string) {
    this.story.push(`${new Date().toISOString().slice(5, 19).replace('T', ' ')} ${user.user_disp} ${text}`)
  }

  explain(error: Error): never {
    error.message += `\n\nHow world ${this.seed} ended:\n${this.story.slice(-40).join('\n')}\n`
    throw error
  }

  private async carry(address: string, { body, signal }: RequestInit = {}): Promise<Response> {
    const url = new URL(address)
    const { phone, life } = this.apps.get(url.origin)!
    const end = AbortSignal.any(signal ? [life, signal] : [life])
    end.throwIfAborted()
    const query: Query =
      body instanceof FormData ? Object.fromEntries(body) : JSON.parse(String(body || '{}'))
    const isWrite = !/select|procAuthority|anonymous/i.test(url.pathname)
    const name = query.serviceName ?? url.pathname
    const note = (text: unknown) => isWrite && this.note(phone, `→ ${name}: ${text}`)
    const { arrives, answered, breaks } = this.fateOf(isWrite)
    if (arrives === undefined) note('lost')

    const served = after(arrives).then(() => {
      const answer = this.serve(url, query, phone.user)
      note(`${answer.resultMessage}${answered === undefined ? ', but the answer is lost' : ''}`)
      return Response.json(answer)
    })
    const outcome = Promise.race([
      served.then((answer) => after(answered).then(() => answer)),
      after(breaks).then(() => Promise.reject(new TypeError('Failed to fetch'))),
      new Promise<never>((_, fail) => end.addEventListener('abort', () => fail(end.reason))),
    ])
    this.underWay++
    void Promise.allSettled([outcome, arrives === undefined || served]).then(() => this.underWay--)
    return outcome
  }

  /** Most reads do well: who sees nothing sends nothing, and no fault shows. */
  private fateOf(isWrite: boolean): Fate {
    const { dice } = this
    if (!this.isNetworkBad) return { arrives: 20, answered: 30 }
    if (!dice.chance(isWrite ? 0.6 : 0.15)) return { arrives: dice.upTo(300), answered: dice.upTo(300) }
    return dice.pick<Fate>([
      { breaks: 100 },
      {},
      { arrives: 50, breaks: 200 },
      { arrives: 50 },
      { arrives: 50, answered: dice.upTo(20_000) },
      { arrives: dice.upTo(20_000), answered: 100 }, // perhaps long after the app has given up
    ])
  }

  private serve(url: URL, query: Query, user: Row): Row {
    const { school } = this
    const ask: Ask = { school, url, query, user, data: [query.data ?? {}].flat()[0] ?? {} }
    const path = school.paths.get(url.pathname)
    try {
      return path ? path(ask) : serve(url.pathname.split('/').at(-1)!, ask)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return { state: 'FAILURE', resultMessage: error.message }
    }
  }
}

export const having = (columns: Row) => (row: Row) =>
  Object.entries(columns).every(([name, value]) => row[name] === value)

const after = (milliseconds?: number) =>
  new Promise<void>((resolve) => milliseconds !== undefined && setTimeout(resolve, milliseconds))

class Dice {
  constructor(private seed: number) {}

  /** From 0 up to 1, by the mulberry32 generator. */
  private throw(): number {
    this.seed = (this.seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.seed ^ (this.seed >>> 15), 1 | this.seed)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  chance(share: number): boolean {
    return this.throw() < share
  }

  /** A whole number. */
  upTo(most: number): number {
    return Math.floor(this.throw() * (most + 1))
  }

  pick<One>(all: readonly One[]): One {
    return all[this.upTo(all.length - 1)]!
  }
}
