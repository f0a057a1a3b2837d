import type { Device } from '../device/device'
import type { Api } from './api'
import type { EventBus } from './events'
import { inTime, patience, postJson, readList } from './http'
import type { Response, Row } from './records'
import type { Stage } from './stage'
import type { Stored } from './stored'
import { ownAccount, type SysUser } from './users'

/** How long a sign-on server may take, in milliseconds. */
const signOnPatience = 30 * 1000

/** After this time without a sign-on server's answer, the main server is asked whether it still knows the user. */
const slowAfter = 2 * 1000

/** A session that was confirmed within this time has most likely not expired. */
const freshFor = 2 * 60 * 1000

/** Keeps the user signed in. Requests wait for a login if one is needed, and a failed request may lead to one. */
export class Session {
  /**
   * The state of the session; `since` is when it was last confirmed. Unless it is "confirmed", the next request signs
   * in first. "lost": the last login got no response. "refused": the school accepts neither the stored password nor the
   * old session.
   */
  standing: 'unknown' | 'confirmed' | 'lost' | 'refused' = 'unknown'
  private since = 0
  /** When the last request failed, unless a later one has succeeded. */
  private failedAt = Infinity
  private doubtedAt = 0
  private refusal?: Response
  private underWay?: Promise<unknown>
  private askingForLogin?: Promise<void>
  private restUntil = 0
  private cookie?: string
  /**
   * The registrations under way, by server. Each login by hand and each sign-out starts a new map, so that late
   * responses to an earlier login are recognised.
   */
  private telling = new Map<string, Promise<void>>()

  constructor(
    private api: Api,
    private stored: Stored,
    private device: Device,
    private stage: Stage,
    private events: EventBus,
  ) {
    api.keeper = this
  }

  /** Signs in by hand. Resolves to the server's answer, or undefined without one. */
  signIn(user: string, pwd: string): Promise<Response | undefined> {
    this.cookie = undefined
    this.telling = new Map()
    // The login page of a campus network may answer a registration in place of the server. The registration would then
    // seem to succeed, and with the previous user's cookie still in place, the new user would act as that user.
    const cookiesGone = this.device.shell.forgetCookies().catch(() => {})
    return this.share(cookiesGone.then(() => this.signOn('/qvsyslogin', user, pwd)))
  }

  /** Signs in again in the background; true when the user's data can be read. */
  async autologin(): Promise<boolean> {
    const isHere = this.api.stay()
    let login = this.underWay // counts even if it ends before the name has been read
    const [name, pwd] = await Promise.all([this.stored.get('login_name'), this.stored.get('login_pwd')])
    do {
      login ??= this.underWay
      if (!login && name && pwd && isHere()) login = this.share(this.signInAgain(name, pwd))
      await login
      login = undefined
      // Checks again: meanwhile, `correct` may have started another registration, or found that a new login is needed.
    } while (this.underWay || (this.standing === 'unknown' && name && pwd && isHere()))
    return this.standing === 'confirmed'
  }

  /** Repeats a login that got no response, when the phone is online again or the app returns to the foreground. */
  resume() {
    if (this.standing === 'lost') void this.autologin()
  }

  /**
   * Returns the promise that a request must wait for; undefined if it can be sent at once. Rejects if nobody is signed
   * in.
   */
  ready(): Promise<void> | undefined {
    if (this.standing === 'confirmed' && !this.underWay) return undefined
    if (this.standing === 'lost' && Date.now() < this.restUntil) return undefined
    return this.signInFirst()
  }

  /** Called when a request has succeeded. */
  trust() {
    this.failedAt = Infinity
  }

  /**
   * Called when a request was refused or got no response. Returns true if a repeat would run in a new session.
   *
   * An expired session looks like any other failure. So any failure leads to a new login if the session was last
   * confirmed more than two minutes ago. In a newer session it takes a second failure in a row, such as that of the
   * user's retry. This happens at most once in two minutes, because some requests are always refused.
   */
  doubt(sentAt: number): boolean {
    const now = Date.now()
    if (now < this.since) this.since = 0 // the phone's clock was set back
    const isRetry = sentAt > this.failedAt && now - this.doubtedAt > freshFor
    this.failedAt = now
    if (sentAt < this.since) return true // another request has signed in meanwhile
    if (isRetry || now - this.since > freshFor) {
      this.doubtedAt = now
      this.distrust()
    }
    // The user has closed the login screen: a repeat would only open it again.
    if (this.standing === 'refused' && !this.askingForLogin) return false
    return this.standing !== 'confirmed'
  }

  /** Makes the next request sign in first. */
  distrust() {
    if (this.standing === 'confirmed') this.standing = 'unknown'
  }

  /** If the school refuses the stored login, tells the user why and opens the login screen above the current one. */
  async tellRefusal(): Promise<void> {
    if (this.standing !== 'refused') return
    await (this.askingForLogin ??= this.askForLogin().finally(() => (this.askingForLogin = undefined)))
  }

  /**
   * Registers the session cookie with every server of the school. Resolves to true once the main server has accepted
   * it, and to false if that fails or times out. After a timeout the registrations continue in the background, because
   * a slow server needs the cookie too.
   */
  async regSsoCookie(cookie: string | undefined): Promise<boolean> {
    const { url } = this.api
    const { servers, telling } = this
    const registrations = servers.map((server) => this.introduce(server, cookie))
    void Promise.allSettled(registrations) // only the main server counts, and it may be listed more than once
    const main = Promise.any(registrations.filter((_, index) => servers[index] === url))
    try {
      await inTime(main, patience)
    } catch {
      return false
    }
    if (telling !== this.telling) return false // signed out, or another user signs in
    this.cookie = cookie
    for (const [index, server] of servers.entries())
      if (server !== url) void this.insist(server, cookie, registrations[index]!)
    return true
  }

  /** Repeats a registration that has not succeeded. Otherwise a server such as the wallet's would refuse the user. */
  private async insist(server: string, cookie: string | undefined, registration: Promise<void>) {
    for (let tries = 1; tries < 5; tries++) {
      const late = new Promise<false>((resolve) => setTimeout(() => resolve(false), patience))
      const isTaken = await Promise.any([registration.then(() => true), late])
      if (isTaken || cookie !== this.cookie) return
      registration = this.introduce(server, cookie)
    }
    await registration.catch(() => {})
  }

  private async introduce(server: string, cookie: string | undefined): Promise<void> {
    const { telling } = this
    const registration = register(server, cookie).finally(() => telling.delete(server))
    telling.set(server, registration)
    await registration
    // A late response to an earlier login. If that was at another school, its servers must not get the new cookie.
    if (telling !== this.telling && this.servers.includes(server)) void this.correct(server)
  }

  private get servers(): string[] {
    const { url, thirdUrl, payUrl, o2oUrl } = this.api
    return [url, thirdUrl, payUrl, o2oUrl]
  }

  private async correct(server: string) {
    if (!this.cookie) await this.underWay // a new login may be under way and bring the cookie
    let again = this.telling.get(server)
    if (!this.cookie || (again && server !== this.api.url)) return // a slow wallet server must not delay requests
    // A late response to an earlier login: the server now takes this session for the previous user's. Requests wait
    // until the server has the new cookie again.
    if (!again) {
      again = this.introduce(server, this.cookie)
      void this.insist(server, this.cookie, again)
    }
    const correction = inTime(again, patience).catch(() => server === this.api.url && this.distrust())
    void this.share(Promise.allSettled([this.underWay, correction]))
  }

  confirm() {
    this.standing = 'confirmed'
    this.since = Date.now()
  }

  end() {
    this.api.endSession()
    this.cookie = undefined
    this.telling = new Map()
    this.standing = 'unknown'
    this.underWay = undefined
  }

  /** Ends the session and holds back all further requests, because the page is about to load again. */
  close() {
    this.end()
    void this.share(new Promise(() => {}))
  }

  /** Makes all requests wait until `login` has ended. */
  private share<Result>(login: Promise<Result>): Promise<Result> {
    const underWay = login.finally(() => {
      if (this.underWay === underWay) this.underWay = undefined
    })
    this.underWay = underWay
    return underWay
  }

  private async signInFirst(): Promise<void> {
    if (!this.askingForLogin) await this.autologin()
    await this.tellRefusal()
    if (this.standing === 'unknown') throw new Error('nobody is signed in')
  }

  /** Signs in again. A failure of the sign-on server is ignored if the main server still knows the user. */
  private async signInAgain(name: string, pwd: string): Promise<void> {
    const isHere = this.api.stay()
    const begin = Date.now()
    const signOn = this.signOn('/qvsyslogin?api', name, pwd)
    const slow = new Promise<undefined>((resolve) => setTimeout(resolve, slowAfter))
    const isKnown = isWelcome(await Promise.race([signOn, slow])) || (await this.isStillKnown())
    const answer = isKnown ? undefined : await signOn
    if (!isHere()) return
    if (isKnown || isWelcome(answer)) {
      this.confirm()
      return this.events.publish('signed_in')
    }
    this.standing = answer && isKnown === false ? 'refused' : 'lost'
    this.refusal = answer
    // After a timeout, requests don't sign in first for the next 30 s. Otherwise each would wait for a timeout again.
    if (Date.now() - begin >= signOnPatience) this.restUntil = Date.now() + signOnPatience
  }

  /** Returns whether the main server still has the user's session; undefined without an answer. */
  private async isStillKnown(): Promise<boolean | undefined> {
    const ownId = await this.stored.get('user_id')
    const address = `${this.api.url}/qvsys/selectByUser?service=userService_select`
    // Not sent through `Api`, whose requests wait for this login.
    const answer = await postJson<Response<SysUser>>(address, ownAccount, patience, readList).catch(
      () => undefined,
    )
    const uid = answer?.data?.[0]?.uid
    // Without a stored id, the user has just signed in by hand. The main server has confirmed that login, so the
    // account is theirs.
    return answer && !!uid && (!ownId || String(uid) === ownId)
  }

  /** Resolves to undefined if the main server doesn't confirm the login: it may still have the last user's session. */
  private async signOn(path: string, user: string, pwd: string): Promise<Response | undefined> {
    const isHere = this.api.stay()
    const answer = await this.loginQuery(user, pwd)
      .then((query) => postJson<Response>(this.api.ssoUrl + path, query, signOnPatience))
      .catch(() => undefined) // not logged: an error could quote the request
    if (isHere() && isWelcome(answer) && !(await this.regSsoCookie(answer.qvssocookieid))) return undefined
    if (!isHere()) return undefined
    if (isWelcome(answer)) this.confirm()
    return answer
  }

  private async askForLogin(): Promise<void> {
    const { resultMessage, message } = this.refusal ?? {}
    await this.api.alertSingleTips({
      message: resultMessage || message || '登录已失效，请重新登录',
      btntext: '重新登录',
    })
    await this.stage.modal('LoginPage', { isAgain: true })
    if (this.standing === 'confirmed') this.events.publish('signed_in')
  }

  private async loginQuery(user_number: string, pwd: string): Promise<Row> {
    const dev_token = (await this.stored.get('login_dev_token')) ?? null
    const { platform, shell } = this.device
    if (platform === 'web') return { user_number, pwd, dev_token }
    return {
      user_number,
      channel_id: (await this.stored.get('userPushChannelid')) ?? null,
      dev_addr: await shell.deviceId(),
      imsi: '',
      device_type: platform === 'ios' ? '4' : '3',
      version: await shell.versionCode(),
      pwd,
      dev_token,
    }
  }
}

export const isWelcome = (answer: Response | undefined): answer is Response =>
  answer?.state === 'SUCCESS' && answer.resultCode !== 'FORCED_UPGRADE'

/** Rejects if the server has not accepted the cookie. Any answer without "FAILURE" counts as accepted. */
async function register(server: string, cookie: string | undefined): Promise<void> {
  const target = `${server}/setssldomiancookie?QVSSOCOOKIEID=${encodeURIComponent(cookie ?? '')}`
  if (target.includes('localhost')) return
  // The error is not logged: it could quote the address, which holds the cookie.
  const answer = await postJson(target, {}, undefined, (answer) => answer.text()).catch(() => 'FAILURE')
  if (!answer.includes('FAILURE')) return
  console.warn(`${server} did not confirm the session`)
  throw new Error('no session')
}
