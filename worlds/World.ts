// The demo school, its people's phones and a bad network between them, in one process. Time passes only when the test
// lets it, and all chance comes from one seed: what has happened in a world happens in it again.
import { it, vi } from 'vitest'
import { School } from '../school/school'
import { schools, type SchoolInfo } from '../school/schools'
import type { Row } from '../src/backend/records'
import { Dice, plainest } from './dice'
import { Network } from './Network'
import { Phone } from './Phone'

/**
 * Lives through a few worlds, each with another seed. `WORLDS=500 npm run worlds meals` tries many more, and
 * `FROM=17` begins with that one. One that fails is lived again, ever plainer, until only what matters happens in it.
 */
export function worlds(live: Live, at: readonly SchoolInfo[] = schools) {
  const first = Number(process.env.FROM ?? 1)
  let isPlain = false
  const seeds = Array.from({ length: Number(process.env.WORLDS ?? 10) }, (_, index) => first + index)
  it.each(seeds)('world %i', { timeout: 120_000 }, async (seed) => {
    const dice = new Dice(seed)
    let failure = await failureOf(new World(dice, at), live)
    if (!failure) return
    const { reason } = failure
    if (!isPlain)
      await plainest(dice.thrown, async (throws) => {
        const again = await failureOf(new World(new Dice(seed, throws), at), live)
        const isSame = again?.reason === reason
        if (isSame) failure = again
        return isSame
      })
    isPlain = true // one is enough to begin with
    throw failure.error
  })
}

type Live = (world: World) => Promise<void>

async function failureOf(world: World, live: Live) {
  try {
    await live(world)
    return undefined
  } catch (error) {
    const { message } = error as Error
    const reason = message.split('\n')[0]!.replace(/\d+/g, '') // other numbers are the same failure
    return { reason, error: Object.assign(error as Error, { message: `${message}\n\n${world.told()}\n` }) }
  } finally {
    await world.end()
  }
}

export class World {
  readonly school: School
  readonly network: Network
  private phones: Phone[] = []
  private story: string[] = []

  constructor(
    readonly dice: Dice,
    at: readonly SchoolInfo[],
  ) {
    vi.useFakeTimers({
      now: new Date('2026-05-11T02:00:00Z'),
      toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
    })
    this.school = new School(dice.pick(at))
    this.network = new Network(this)
    vi.stubGlobal('fetch', (address: string, init?: RequestInit) => this.network.carry(address, init))
    vi.spyOn(console, 'warn').mockImplementation(() => {}) // the app notes each request that gets lost
  }

  async end() {
    for (const phone of this.phones) phone.kill()
    await this.pass(60_000) // queues that all apps of this process share must be free for the next world
    this.network.end()
    vi.restoreAllMocks()
    vi.unstubAllGlobals()
    vi.useRealTimers()
  }

  /** A phone on which this user has signed in before. */
  phone(user_number: string): Phone {
    const phone = new Phone(this, this.school.account(user_number)!)
    this.phones.push(phone)
    return phone
  }

  set isNetworkBad(isBad: boolean) {
    this.network.isBad = isBad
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
    while (this.network.isBusy) await this.pass(100)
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

  note({ user }: Phone, text: string) {
    this.story.push(`${new Date().toISOString().slice(5, 19).replace('T', ' ')} ${user.user_disp} ${text}`)
  }

  /** What has happened, as far as an error message holds it. */
  told(): string {
    return ['What happened:', ...this.story.slice(-40)].join('\n')
  }
}

export const having = (columns: Row) => (row: Row) =>
  Object.entries(columns).every(([name, value]) => row[name] === value)
