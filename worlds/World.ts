// A world is a randomised simulation of users on a bad network: phones with the real app, the demo school, and the
// network between them, all in one process. Everything random comes from a seed, so the same seed repeats the same run.
// Time is fake, and passes only when the test advances it.
import { it, vi } from 'vitest'
import { School } from '../school/school'
import { schools, type SchoolInfo } from '../school/schools'
import type { Row } from '../src/backend/records'
import { Dice, plainest } from './dice'
import { Network } from './Network'
import { Phone } from './Phone'

/**
 * Runs a simulation with several seeds. `WORLDS=500 npm run worlds meals` tries many more, and `FROM=17` begins with
 * seed 17. The first run that fails is repeated with fewer and fewer random events, so that its error message tells
 * little more than what causes the failure.
 */
export function worlds(live: Live, at: readonly SchoolInfo[] = schools) {
  const first = Number(process.env.FROM ?? 1)
  let isPlain = false
  const seeds = Array.from({ length: Number(process.env.WORLDS ?? 10) }, (_, index) => first + index)
  it.each(seeds)(
    'users on a bad network complete their tasks, and nothing is lost or stored twice (seed %i)',
    { timeout: 120_000 },
    async (seed) => {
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
      isPlain = true // only the first failure is shortened, because that is slow
      throw failure.error
    },
  )
}

type Live = (world: World) => Promise<void>

async function failureOf(world: World, live: Live) {
  try {
    await live(world)
    return undefined
  } catch (error) {
    const { message } = error as Error
    const reason = message.split('\n')[0]!.replace(/\d+/g, '') // the same failure may show other numbers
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
    vi.spyOn(console, 'warn').mockImplementation(() => {}) // the app logs a warning for each lost request
  }

  async end() {
    for (const phone of this.phones) phone.kill()
    await this.pass(60_000) // some queues of the app are global, and must be empty before the next run
    this.network.end()
    vi.restoreAllMocks()
    vi.unstubAllGlobals()
    vi.useRealTimers()
  }

  /** Returns a phone on which this user has signed in before. */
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
    await new Promise<void>((resolve) => setImmediate(resolve)) // response bodies are read in real time
  }

  /** Advances the time until the work is done. Resolves to undefined if that takes longer than `patience` ms. */
  async until<Result>(work: Result, patience = 10 * 60_000): Promise<Awaited<Result> | undefined> {
    let isDone = false
    const end = Promise.resolve(work).finally(() => (isDone = true))
    end.catch(() => {}) // prevents an unhandled rejection: an error within `patience` is thrown below
    for (let passed = 0; !isDone && passed < patience; passed += 50) await this.pass(50)
    return isDone ? end : undefined
  }

  /** Advances the time until no request is pending, including those that the app no longer waits for. */
  async calm() {
    await this.pass(100)
    while (this.network.isBusy) await this.pass(100)
    await this.pass(1500)
  }

  /** Returns the rows with these values. Call it again after a write: a refused write puts copies in their place. */
  rows(table: string, columns: Row = {}): Row[] {
    return this.school.store.rows(table).filter(having(columns))
  }

  /** Returns the newest row with these values. */
  row(table: string, columns: Row): Row {
    return this.rows(table, columns).at(-1)!
  }

  note({ user }: Phone, text: string) {
    this.story.push(`${new Date().toISOString().slice(5, 19).replace('T', ' ')} ${user.user_disp} ${text}`)
  }

  /** Returns the latest events, for the error message. */
  told(): string {
    return ['What happened:', ...this.story.slice(-40)].join('\n')
  }
}

export const having = (columns: Row) => (row: Row) =>
  Object.entries(columns).every(([name, value]) => row[name] === value)
