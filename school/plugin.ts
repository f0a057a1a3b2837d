// Starts the demo school with the dev server and the preview server.
import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server } from 'node:http'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { runnerImport, type Logger, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import type { School } from './school'

type Opened = typeof import('./open')

export function schoolNextDoor(): Plugin {
  return {
    name: 'school-next-door',
    apply: () => !process.env.VITEST,
    configureServer: start,
    configurePreviewServer: start,
  }
}

async function start(server: ViteDevServer | PreviewServer) {
  const { root, logger } = server.config
  const { host } = 'watcher' in server ? server.config.server : server.config.preview
  const address = String(host).startsWith('127.') ? String(host) : '127.0.0.1' // cookies need the same host as the page
  if ('watcher' in server && host !== 'localhost') {
    // Many type "localhost" by habit, but the cookies don't work there.
    server.middlewares.use(({ headers, url }, response, next) => {
      const port = headers.host?.match(/^localhost(:\d+|)$/)?.[1]
      if (port === undefined || !headers.accept?.includes('text/html')) return next()
      response.writeHead(302, { Location: `http://${address}${port}${url}` }).end()
    })
  }
  const folder = join(root, 'school')
  const load = async () => (await runnerImport<Opened>(join(folder, 'open.ts'))).module

  let room = await load()
  let schools = room.open()
  // End-to-end tests run in parallel, so each worker has its own three schools. Requests name the worker in their user
  // agent: pictures and downloads send this header too, and it needs no CORS preflight.
  const ofWorkers = new Map<string, School[]>()
  const schoolsFor = ({ headers }: IncomingMessage) => {
    const worker = headers['user-agent']?.match(/Journeys\/\d+/)?.[0]
    if (!worker) return schools
    if (!ofWorkers.has(worker)) ofWorkers.set(worker, room.open())
    return ofWorkers.get(worker)!
  }
  const end = new AbortController()
  server.httpServer?.once('close', () => end.abort())

  for (const [index, { info }] of schools.entries()) {
    const doors = (['sso', 'business', 'pay'] as const).map((door) =>
      createServer((request, response) =>
        room.listener(() => schoolsFor(request)[index]!, door)(request, response),
      ),
    )
    void stand(doors, address, info.port, end.signal)
  }
  await Promise.all(schools.map(({ info }) => check(info, address, logger)))
  const printUrls = server.printUrls.bind(server)
  server.printUrls = () => {
    printUrls()
    for (const { info } of schools) {
      logger.info(`  ➜  Simulate trouble at ${info.name}: http://${address}:${info.port + 1}/school/badDays`)
    }
  }

  // Hot reload: edits to rows and services apply at once.
  if (!('watcher' in server)) return
  let turn = 0
  server.watcher.on('all', async (_, file) => {
    if (!file.startsWith(folder) || file.endsWith('.test.ts')) return
    const mine = ++turn
    await wait(100)
    if (mine !== turn) return
    try {
      const next = await load()
      if (mine !== turn) return
      schools = next.open(schools)
      room = next
      ofWorkers.clear()
      logger.info('school reloaded', { timestamp: true })
    } catch (error) {
      logger.error(`school: ${(error as Error).message}`, { timestamp: true })
    }
  })
}

/**
 * Opens a school's ports. If several terminals or checkouts use the same address, they share one school: the process
 * that gets the first port runs it. The others keep retrying, and one of them takes over when that process exits.
 */
async function stand(doors: Server[], address: string, port: number, end: AbortSignal) {
  end.addEventListener('abort', () => doors.forEach((door) => door.close().closeAllConnections()))
  for (const [index, door] of doors.entries()) {
    while (!door.listening && !end.aborted) {
      door.listen(port + index, address)
      await once(door, 'listening').catch(() => wait(1000, undefined, { ref: false }))
    }
  }
}

async function check({ name, port }: School['info'], address: string, logger: Logger) {
  const signal = AbortSignal.timeout(5000) // a suspended program accepts the request, but never answers
  while (!signal.aborted) {
    const answer = await fetch(`http://${address}:${port + 1}/school`, { signal }).catch(() => undefined)
    const found = await answer?.json().catch(() => undefined)
    if (found?.name === name) {
      // The other checkout may lack a table of this one. Then the lists of that table fail, and its forms are locked.
      if (found.folder !== process.cwd())
        logger.warn(
          `${name} is already running from ${found.folder}. To run your own: npm start -- --host 127.0.0.2`,
        )
      return
    }
    await wait(30)
  }
  logger.warn(`${name} is not reachable: another program holds one of the ports ${port} to ${port + 2}`)
}
