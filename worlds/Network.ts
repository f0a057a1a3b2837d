// The simulated network between the phones and the demo school. It loses or delays requests and responses.
import { vi } from 'vitest'
import type { Query } from '../school/query'
import { serveVisit } from '../school/server'
import { Bytes, type Door } from '../school/visit'
import { serInfo_Config } from '../src/backend/deployment'
import type { Phone } from './Phone'
import type { World } from './World'

/** The fate of a request: when each event happens, in milliseconds. An event without a time never happens. */
interface Fate {
  arrives?: number
  /** Counted from `arrives`. */
  answered?: number
  /** The connection fails, or a gateway answers. Without this and `answered`, the app waits until its timeout. */
  breaks?: number
}

const demoSchools = serInfo_Config.length

export class Network {
  isBad = false
  private apps: { phone: Phone; life: AbortSignal }[] = []
  private underWay = 0
  /** The fate of every request to the sign-on server until `end`. */
  private trouble: Fate & { end: number } = { end: 0 }
  /** By this time the apps have timed out on logins without a response, and may try again. */
  private restsUntil = 0

  constructor(private world: World) {}

  get isBusy(): boolean {
    return this.underWay > 0
  }

  /** Gives the school new addresses for each start of a phone, so that `carry` knows which phone sends a request. */
  connect(phone: Phone, life: AbortSignal): string {
    const { name, number } = this.world.school.info
    const at = (door: Door) => `http://${door}.app${this.apps.length}`
    const servers = { sso: at('sso'), url: at('business'), payurl: at('pay') }
    const school = { name, number: `${number} ${this.apps.length}`, ...servers }
    serInfo_Config.push({ ...school, third: servers.url, o2o: servers.url })
    this.apps.push({ phone, life })
    return school.number
  }

  /** Skips a night. All sessions have expired, and the sign-on server may be slow or down for up to a minute. */
  passNight() {
    const { dice, school } = this.world
    vi.setSystemTime(Date.now() + 8 * 60 * 60_000) // no timer runs while a phone sleeps
    school.sessions.clear()
    this.trouble = {
      ...dice.pick<Fate>([
        { arrives: 20, answered: 30 },
        { arrives: 20, answered: 9000 },
        { breaks: 100 },
        {},
      ]),
      end: Date.now() + dice.upTo(60_000),
    }
  }

  /** Makes the network good again, and waits until the apps are ready to sign in again. */
  async recover() {
    this.isBad = false
    this.trouble.end = 0
    await this.world.pass(Math.max(0, this.restsUntil - Date.now()))
  }

  end() {
    serInfo_Config.length = demoSchools
  }

  /** Pays, or perhaps cancels on a bad network. WeChat tells the school of each payment, but not always the app. */
  async payByWechat(prepay_id: string): Promise<'unknown' | void> {
    const { dice, school } = this.world
    if (this.isBad && dice.chance(0.2)) throw new Error('cancelled')
    this.underWay++
    const isTold = after(dice.upTo(5000)).then(() => {
      this.underWay--
      const ask = { school, user: {}, query: { prepay_id }, data: {}, url: new URL('http://wechat') }
      school.paths.get('/anonymous/wechat/notify')!(ask)
    })
    return dice.chance(0.3) ? 'unknown' : isTold
  }

  async carry(address: string, init: RequestInit = {}): Promise<Response> {
    const url = new URL(address)
    const [door, app] = url.hostname.split('.app') as [Door, string]
    const { phone, life } = this.apps[Number(app)]!
    const end = AbortSignal.any(init.signal ? [life, init.signal] : [life])
    end.throwIfAborted()
    const query: Query = typeof init.body === 'string' && init.body ? JSON.parse(init.body) : {}
    const { serviceName = url.pathname } = query
    const isWrite = !/select|procAuthority|anonymous|login|cookie/i.test(url.pathname)
    const note = (text: unknown) => isWrite && this.world.note(phone, `→ ${serviceName}: ${text}`)
    const { arrives, answered, breaks } = this.fateOf(door, isWrite)
    if (door === 'sso' && !answered) this.restsUntil = Date.now() + 60_000
    if (arrives === undefined) note('lost')

    const served = after(arrives).then(async () => {
      const sent = new Request(url, { method: 'POST', body: init.body })
      const answer = await this.serve(door, sent, query, phone)
      note(`${answer.says}${answered === undefined ? ', but the answer is lost' : ''}`)
      return answer
    })
    const outcome = Promise.race([
      served.then((answer) => after(answered).then(() => answer.arrive())),
      after(breaks).then(() => {
        if (this.world.dice.chance(0.5)) return Response.json({ code: 500, msg: '系统繁忙', data: [] })
        throw new TypeError('Failed to fetch')
      }),
      new Promise<never>((_, fail) => end.addEventListener('abort', () => fail(end.reason))),
    ])
    this.underWay++
    void Promise.allSettled([outcome, arrives === undefined || served]).then(() => this.underWay--)
    return outcome
  }

  /** Decides the fate of a request. Most reads succeed, because a user who sees no data writes nothing either. */
  private fateOf(door: Door, isWrite: boolean): Fate {
    const { dice } = this.world
    if (door === 'sso' && Date.now() < this.trouble.end) return this.trouble
    if (!this.isBad) return { arrives: 20, answered: 30 }
    if (!dice.chance(isWrite ? 0.6 : 0.15)) return { arrives: dice.upTo(300), answered: dice.upTo(300) }
    return dice.pick<Fate>([
      { breaks: 100 },
      {},
      { arrives: 50, breaks: 200 },
      { arrives: 50 },
      { arrives: 50, answered: dice.upTo(20_000) },
      { arrives: dice.upTo(20_000), answered: 100 }, // perhaps long after the app's timeout
    ])
  }

  /** Passes a request to the school. The phone gets the cookies only if the response arrives. */
  private async serve(door: Door, sent: Request, query: Query, { cookies }: Phone) {
    const { school } = this.world
    const given: [string, string][] = []
    const answer = await serveVisit({
      school,
      door,
      url: new URL(sent.url),
      headers: Object.fromEntries(sent.headers),
      body: Buffer.from(await sent.arrayBuffer()),
      query,
      data: [query.data ?? {}].flat()[0] ?? {},
      user: school.userOf(cookies.get(`${door} session`)) ?? {},
      cookie: (name) => cookies.get(`${door} ${name}`),
      setCookie: (name, value) => given.push([`${door} ${name}`, value]),
    })
    const arrive = () => {
      for (const cookie of given) cookies.set(...cookie)
      return answer instanceof Bytes ? new Response(answer.bytes as BodyInit) : Response.json(answer)
    }
    return { arrive, says: answer instanceof Bytes ? answer.type : answer.resultMessage }
  }
}

export const after = (milliseconds?: number) =>
  new Promise<void>((resolve) => milliseconds !== undefined && setTimeout(resolve, milliseconds))
