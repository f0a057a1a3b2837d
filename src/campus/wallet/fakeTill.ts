// For tests: the app's real services over a school, a phone and a user that the test plays.
import { vi } from 'vitest'
import type { Device } from '../../device/device'
import { fakeStore } from '../../device/fakeStore'
import type { Row } from '../../backend/records'
import { createServices } from '../../backend/services'
import type { Stage } from '../../backend/stage'
import type { StoredKey } from '../../backend/stored'

interface Play {
  /** Answers by service, or by the last part of an address; without one the school can't be reached. */
  school?: Record<string, Row | ((body: Row) => Row | Promise<Row>)>
  stored?: Partial<Record<StoredKey, string>>
  /** What the user decides in one popover after the other. */
  decisions?: unknown[]
  /** What the user types where a secret is asked for. */
  secrets?: string[]
  wechat?: Partial<Device['wechat']>
}

export function fakeTill({ school = {}, stored = {}, decisions = [], secrets = [], wechat = {} }: Play) {
  const sent: { address: string; body: Row }[] = []
  const read: string[] = []
  const opened: [screen: string, params?: Row][] = []
  let loading = 0

  vi.stubGlobal('fetch', async (address: string, { body = '' }: { body?: string }) => {
    const query: Row = body ? JSON.parse(body) : {}
    sent.push({ address, body: query })
    const answer = school[query.serviceName ?? new URL(address).pathname.split('/').at(-1)!]
    if (!answer) throw new TypeError('Failed to fetch')
    return Response.json(typeof answer === 'function' ? await answer(query) : answer)
  })

  const store = fakeStore({ user_number: 'T1', pay_signkey: 'SECRET1', ...stored })
  const device = {
    platform: 'android',
    storage: store,
    secrets: store,
    shell: { deviceId: async () => '0123456789abcdef' },
    wechat: { isInstalled: async () => true, sendPaymentRequest: async () => {}, ...wechat },
  }
  const stage = {
    toast: (text: string) => read.push(text),
    push: async (...page: [string, Row?]) => void opened.push(page),
    popover: async (screen: string, params: Row) => {
      opened.push([screen, params])
      return decisions.shift()
    },
    alert: async () => 1,
    askSecret: async () => secrets.shift(),
    whileLoading: (work: Promise<unknown>) => {
      loading++
      return work.finally(() => loading--)
    },
  }
  const app = createServices(device as unknown as Device, stage as unknown as Stage)
  app.api.useSchool({
    name: '',
    number: '',
    sso: 'http://sso',
    url: 'http://main',
    third: 'http://third',
    o2o: 'http://o2o',
    payurl: 'http://pay',
  })
  /** What was written with a service. */
  const rows = (service: string) =>
    sent.filter(({ body }) => body.serviceName === service).flatMap(({ body }) => body.data as Row[])
  return { app, sent, rows, read, opened, kept: store.kept, isLoading: () => loading > 0 }
}

export const soundAccount = {
  manager_uid: 'T1',
  uid: 'T1',
  signature: 'sigA',
  account_state: '正常',
  balance: '88.80',
  pay_password: '******',
}

export const tradeKeys = (...numbers: string[]) => ({
  state: 'SUCCESS',
  data: numbers.map((key_no) => ({ key_no })),
})
