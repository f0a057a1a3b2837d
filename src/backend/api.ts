import type { SerInfo } from './deployment'
import { morePatience, patience, postJson, readList } from './http'
import { hasValue, isAnswered, type Query, type QueryOfOne, type Response, type Row } from './records'
import type { Closable, ParamsOf, Stage } from './stage'

/** The row, or a refusal. */
export type OneRow<Found extends Row> = Found & Pick<Response, 'state' | 'resultMessage'>

/** The part of `Session` that `Api` calls before and after each request. */
interface Keeper {
  ready(): Promise<void> | undefined
  trust(): void
  doubt(sentAt: number): boolean
  distrust(): void
}

/** Sends every request to a school's servers; also has the toast and confirmation shortcuts of screens. */
export class Api {
  url = ''
  ssoUrl = ''
  payUrl = ''
  thirdUrl = ''
  o2oUrl = ''
  keeper?: Keeper
  private session = 0

  constructor(private stage: Stage) {}

  useSchool(school: SerInfo) {
    this.ssoUrl = school.sso
    this.url = school.url
    this.payUrl = school.payurl
    this.thirdUrl = school.third
    this.o2oUrl = school.o2o
  }

  /**
   * Reads rows. Resolves to undefined if the server is unreachable or the 7-second timeout passes. If a condition has
   * no value, sends nothing and finds nothing: a server would ignore that condition and send other people's rows.
   */
  async select<Found extends Row>({ modle, ...query }: Query<Found>): Promise<Response<Found> | undefined> {
    if (!(query.condition ?? []).every(hasValue)) return { data: [] }
    return this.answerTo(query, () => {
      const base = modle === 'pay' ? this.payUrl : modle === 'third' ? this.thirdUrl : this.url
      const address = base + readPath(query) + (modle === 'third' ? '&module=third' : '')
      return postJson<Response<Found>>(address, query, patience, readList)
    })
  }

  /** Searches while the user types. The timeout is longer, because a search may take the server longer. */
  selectRx<Found extends Row>(query: Query<Found>): Promise<Response<Found> | undefined> {
    return this.answerTo(query, () =>
      postJson<Response<Found>>(this.url + readPath(query), query, morePatience, readList),
    )
  }

  /**
   * Sends a write, a process step, or a read whose `queryMethod` is part of the URL. A "selectOne" resolves to the row
   * itself, or to {} if there is none. Resolves to undefined if there is no response or no server address.
   */
  async post<Found extends Row>(query: QueryOfOne<Found>, wait?: number): Promise<OneRow<Found> | undefined>
  async post<Found extends Row>(query: Query<Found>, wait?: number): Promise<Response<Found> | undefined>
  async post(query: Query, wait = patience): Promise<Row | undefined> {
    return this.answerTo(query, async () => {
      const address = this.address(query)
      if (!address) return undefined
      const { modle: _modle, url: _url, ...body } = query
      if (body.interfaceName) body.interfaceName = fold(body.interfaceName)
      return postJson<Row>(address, body, wait)
    })
  }

  /** Reads in the background, for example to poll. Never makes the user sign in, even if the session has expired. */
  async peek<Found extends Row>(query: Query<Found>): Promise<Response<Found> | undefined> {
    const isHere = this.stay()
    const sentAt = Date.now()
    const answer = await postJson<Response<Found>>(this.address(query)!, query, patience).catch(
      () => undefined,
    )
    if (!isHere()) return undefined
    if (!isAnswered(answer)) this.keeper?.doubt(sentAt) // the next request may then sign in first
    return answer
  }

  endSession() {
    this.session++
  }

  /** Returns a function that is true until the session ends: a late response must not reach the next user. */
  stay(): () => boolean {
    const session = this.session
    return () => session === this.session
  }

  /**
   * Sends a request, after a login if one is needed or under way. Rejects if the user signs out meanwhile. If a read is
   * refused because the session has expired, sends it again in a new session. Never repeats a write.
   */
  async inSession<Answer>(send: () => Promise<Answer>, isRead = false): Promise<Answer> {
    const { keeper } = this
    const isHere = this.stay()
    const ready = keeper?.ready()
    if (ready) await ready // otherwise the request is sent at once, which keeps the order of the calls
    if (!isHere()) throw new Error('the user has signed out')
    const sentAt = Date.now()
    const answer = await send().catch((error) => {
      keeper?.doubt(sentAt)
      throw error
    })
    if (!isHere()) throw new Error('the user has signed out')
    if (!answer || isAnswered(answer as Response)) keeper?.trust()
    else if (keeper?.doubt(sentAt) && isRead) return this.inSession(send)
    return answer
  }

  private async answerTo<Answer>(
    query: Query,
    send: () => Promise<Answer | undefined>,
  ): Promise<Answer | undefined> {
    try {
      return await this.inSession(send, !query.data && /^(select|procAuthority)/.test(query.queryMethod))
    } catch (error) {
      // The request body is not logged: it may hold secrets.
      console.warn(`no answer from ${query.serviceName ?? query.queryMethod}:`, String(error))
      return undefined
    }
  }

  private address(query: Query): string | undefined {
    const { queryMethod, serviceName } = query
    switch (query.modle) {
      case 'pay':
        if (!this.payUrl) return void this.presentToast('支付服务地址为空!')
        return `${this.payUrl}/qvsys/${queryMethod === 'selectOne' ? 'selectOne' : 'select'}?module=pay`
      case 'o2o':
        if (!this.o2oUrl) return void this.presentToast('o2o模块服务地址为空!')
        if (!query.url) return void this.presentToast('无请求url!')
        return `${this.o2oUrl}/${query.url}`
      case 'third':
        return this.thirdUrl && `${this.thirdUrl}/qvsys/${queryMethod}?module=third`
      default:
        return `${this.url}/qvsys/${queryMethod}?service=${encodeURIComponent(String(serviceName))}`
    }
  }

  /** Posts to any URL. `wait` replaces the default timeout, in milliseconds. */
  post_url<Answer = Response>(url: string, body: Row, wait?: number): Promise<Answer | undefined> {
    const send = () => postJson<Answer>(url, Object.keys(body).length ? body : undefined, wait)
    const answer = needsNoSession.test(url) ? send() : this.inSession(send)
    return answer.catch(() => undefined) // not logged: an error could quote the address, which may hold secrets
  }

  /** Sends a read that needs no session, such as the version check. */
  async postVersion<Found extends Row>(query: Query<Found>): Promise<Response<Found> | undefined> {
    return this.url ? this.post_url(`${this.url}/qvsys/anonymous/select`, query, morePatience) : undefined
  }

  /** Returns the download URL of a stored file. */
  fileAddress(fileurl: string): string {
    const path = fileurl.split('/').map(encodeURIComponent).join('/')
    return `${this.url}/download?scgj=1&filePath=${path}`
  }

  nativeOpenPage<Name extends string>(
    page: Name,
    args?: ParamsOf<Name>,
    inPlaceOf?: Closable,
  ): Promise<void> {
    return this.stage.push(page, args, inPlaceOf)
  }

  /** Shows the outcome of a write, a payment or a check. */
  presentToast(text: string | undefined) {
    if (text) this.stage.toast(text)
  }

  /** Shows a message about a read. Never replaces the toast of an outcome. */
  mention(text: string | undefined) {
    if (text) this.stage.mention(text)
  }

  confirm(message: string): Promise<boolean> {
    return this.alertTips({ message, yestext: '确定' })
  }

  async alertTips({ title = '提示', message = '', yestext = '确认' }): Promise<boolean> {
    return (await this.stage.alert({ title, message, buttons: ['取消', yestext] })) === 1
  }

  async alertSingleTips({ title = '提示', message = '', btntext = 'OK' }): Promise<void> {
    await this.stage.alert({ title, message, buttons: [btntext] })
  }
}

const needsNoSession = /\/(anonymous\/|resetpwd$)/

function readPath({ queryMethod, serviceName }: Query): string {
  const method = queryMethod.toLowerCase().includes('byuser') ? 'selectByUser' : 'select'
  return `/qvsys/${method}?service=${encodeURIComponent(String(serviceName))}`
}

/** Reduces an `interfaceName` to the server's word: "commonUpdate" becomes "update". Other names stay. */
export function fold(interfaceName: string): string {
  const words = ['update', 'add', 'delete'].filter((word) => interfaceName.toLowerCase().includes(word))
  return words.at(-1) ?? interfaceName
}
