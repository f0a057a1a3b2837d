// HTTP handling for a school's three servers: CORS, routes, JSON answers, and a session cookie for each.
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { control, type Plan } from './control'
import { deleteFile, download, upload } from './files'
import { Refusal, type Query, type Row } from './query'
import type { School } from './school'
import { serve } from './services'
import { signOn } from './signon'
import { baseName, kindOf } from './store'
import { Bytes, type Door, type Visit } from './visit'

type Handler = (visit: Visit) => Row | Bytes | Promise<Row | Bytes>

export function listener(school: () => School, door: Door): RequestListener {
  return (request, response) => {
    answer(school(), door, request, response).catch((error) => {
      if (response.destroyed) return // the client has disconnected
      console.error(error)
      response.writeHead(500).end()
    })
  }
}

async function answer(school: School, door: Door, request: IncomingMessage, response: ServerResponse) {
  const { origin } = request.headers
  if (origin) {
    if (!isApp(origin)) return response.writeHead(403).end()
    response.setHeader('Access-Control-Allow-Origin', origin)
    response.setHeader('Access-Control-Allow-Credentials', 'true')
    response.setHeader('Access-Control-Allow-Headers', 'content-type, serviceName, interfaceName')
    response.setHeader('Access-Control-Allow-Methods', 'GET, POST')
    response.setHeader('Access-Control-Max-Age', '600')
    response.setHeader('Vary', 'Origin')
  }
  if (request.method === 'OPTIONS') return response.writeHead(204).end()

  const visit = await receive(school, door, request, response)
  const { pathname } = visit.url
  if (pathname.startsWith('/school')) return send(response, control(visit, request.method))
  // Only a POST may change data: a picture in a user's text sends a GET with the session of its reader (CSRF).
  if (request.method !== 'POST' && !pictures.includes(pathname)) return response.writeHead(405).end()

  school.requests.push({
    server: door,
    path: pathname + visit.url.search,
    body: visit.query,
    user: visit.user.user_number ?? '',
  })
  if (school.requests.length > 1000) school.requests.shift()
  const { manner } = school
  if (manner.closed) return response.destroy()
  const { lost, refusal, delay = manner.delay } = takePlan(visit) ?? {}
  const reply = lost === 'request' ? {} : (refusal ?? (await serveVisit(visit)))
  if (delay) await wait(delay) // a delayed answer has the data from when the request came
  // A 504, as from a gateway: if the connection were just closed, the browser would repeat the request.
  if (lost) return response.writeHead(504).end()
  if (manner.garbled) return send(response, new Bytes('text/html', '<h1>502 Bad Gateway</h1>'))
  send(response, reply)
}

const pictures = ['/download', '/verificationCode']

/** Returns the school's answer. A thrown `Refusal` becomes an answer with the state "FAILURE". */
export async function serveVisit(visit: Visit): Promise<Row | Bytes> {
  try {
    return await handle(visit)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { state: 'FAILURE', resultMessage: error.message }
  }
}

function handle(visit: Visit): ReturnType<Handler> {
  const { door, school, url, user } = visit
  const { pathname } = url
  const method = pathname.split('/').at(-1)!

  if (door === 'sso') return signOn(visit)
  if (!user.user_number && !isOpen(visit)) throw new Refusal('您还没有登录或登录已失效')
  const handler = school.paths.get(pathname) ?? shared[pathname]
  if (handler) return handler(visit)
  if (pathname.startsWith('/qvsys/')) return serve(method, visit)
  throw new Refusal(`地址不存在：${pathname}`)
}

/** Removes and returns the plan for this request, if there is one. */
function takePlan({ door, school, url, query }: Visit): Plan | undefined {
  const method = url.pathname.split('/').at(-1)
  const names = [query.serviceName, method, `${door}/${method}`]
  const index = school.plans.findIndex(({ service }) => names.includes(service))
  return index < 0 ? undefined : school.plans.splice(index, 1)[0]
}

const shared: Record<string, Handler> = {
  '/setssldomiancookie': (visit) => {
    const session = visit.url.searchParams.get('QVSSOCOOKIEID') ?? ''
    if (!visit.school.sessions.has(session)) throw new Refusal('登录已失效，请重新登录')
    visit.setCookie('session', session)
    return { state: 'SUCCESS', resultMessage: '登录成功' }
  },
  '/upload': upload,
  '/deleteFile': deleteFile,
  '/download': download,
}

/** Returns whether a request needs no session. Downloads need none: the phone's native loader sends no cookies. */
function isOpen({ url, query, school }: Visit): boolean {
  if (url.pathname === '/qvsys/anonymous/select')
    return !kindOf(query) && school.anonymous.has(baseName(query))
  return /^\/(anonymous\/|qvsys\/anonymous\/weixin\/orderquery$|download$|setssldomiancookie$)/.test(
    url.pathname,
  )
}

async function receive(
  school: School,
  door: Door,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<Visit> {
  // Cookies ignore the port, so every server of every school needs its own cookie name.
  const named = (name: string) => `QV_${school.info.number}_${door}_${name}`
  const cookies = new Map(
    request.headers.cookie?.split('; ').map((one) => one.split('=') as [string, string]),
  )
  const cookie = (name: string) => cookies.get(named(name))
  const body = await buffer(request)
  const query = parsed(body)
  return {
    school,
    door,
    headers: request.headers,
    body,
    url: new URL(request.url ?? '/', `http://${request.headers.host}`),
    query,
    data: [query.data ?? {}].flat()[0] ?? {},
    user: school.userOf(cookie('session')) ?? {},
    cookie,
    setCookie: (name, value) =>
      response.appendHeader('Set-Cookie', `${named(name)}=${value}; Path=/; HttpOnly; SameSite=Lax`),
  }
}

function parsed(body: Buffer): Query {
  try {
    return JSON.parse(body.toString()) ?? {}
  } catch {
    return {} // an empty body, or the parts of an upload
  }
}

function send(response: ServerResponse, answer: object | string) {
  if (typeof answer === 'string') {
    return response.setHeader('Content-Type', 'text/html; charset=utf-8').end(answer)
  }
  if (answer instanceof Bytes) {
    // An uploaded file may hold scripts, which must not run on the school's origin.
    response.setHeader('Content-Security-Policy', "default-src 'none'; style-src 'unsafe-inline'; sandbox")
    response.setHeader('X-Content-Type-Options', 'nosniff')
    return response.setHeader('Content-Type', answer.type).end(answer.bytes)
  }
  response.setHeader('Content-Type', 'application/json; charset=utf-8').end(JSON.stringify(answer))
}

/** Returns whether CORS allows an origin: that of the app in a local browser or on a phone. */
function isApp(origin: string): boolean {
  return /^(https?:\/\/(127\.[\d.]+|localhost)(:\d+)?|capacitor:\/\/localhost)$/.test(origin)
}
