import { expect, it, onTestFinished, vi } from 'vitest'
import type { Query, Row } from '../../backend/records'
import { userListJson } from '../../backend/userList'
import { fakeApp, refusal, rows, settled } from '../../testing/fakeApp'
import { replyAdd } from './replies'
import { dreskRequestAdd, dreskRequestList } from './toLeaders'

const requests = 'srv_oa_consult_request_info'
const replies = 'srv_oa_consult_reply_info'
const deliveries = 'srv_send_info_to_user'
const ownDelivery = 'srv_sys_public_receive_user'

type Loss = 'request' | 'answer' | 'refused'

/** A school that stores all writes except the `losses`. Their keys are `${service} ${number of its earlier writes}`. */
function school(losses: Record<string, Loss> = {}) {
  const stored: Record<string, Row[]> = {}
  const writes: string[] = []
  const net = { isReadable: true, clock: 0 }
  const fake = fakeApp({
    replies: { alert: Array(9).fill(0) }, // cancels every question
    answer({ serviceName = '', interfaceName, data }: Query) {
      if (serviceName.endsWith('_select')) {
        const found = stored[serviceName.replace('_select', '')] ?? []
        return net.isReadable ? rows(...found.toReversed()) : undefined
      }
      const turn = writes.filter((name) => name === serviceName).length
      writes.push(serviceName)
      const loss = losses[`${serviceName} ${turn}`]
      if (loss === 'request') return undefined
      if (loss === 'refused') return refusal('系统繁忙')
      const id = Object.values(stored).flat().length + 1
      const create_time = new Date(Date.now() + net.clock).toISOString()
      if (interfaceName === 'add')
        (stored[serviceName] ??= []).push({ ...(data as Row[])[0], id, create_time })
      else stored[serviceName] = data as Row[]
      return loss ? undefined : { state: 'SUCCESS', ids: [{ id }] }
    },
  })
  const types = () => stored[replies]?.map(({ reply_type, leader_uid }) => `${reply_type} ${leader_uid}`)

  async function submit(Form: typeof replyAdd, values: Row, params?: Row) {
    const form = await fake.open(Form, params)
    Object.assign(form.record, values)
    await form.onActionClick('apply')
    await settled()
    form.end()
  }
  const request = (consult_name: string, resume = '路坏了') => {
    const leader_uid = userListJson([{ user_number: 'T3', user_disp: '刘' }])
    return submit(dreskRequestAdd, { consult_name, impt_level: '基建', resume, leader_uid })
  }
  const reply = (reply_type_type: string, reply_opinion: string) => {
    const next = reply_type_type === '转交' ? { leader_uid: 'T3', leader_disp: '刘' } : {}
    return submit(replyAdd, { reply_type_type, reply_opinion, ...next }, { id: 4 })
  }
  async function look() {
    const list = await fake.open(dreskRequestList)
    await settled()
    list.end()
  }
  return { ...fake, net, stored, types, request, reply, look }
}

const losses: Loss[] = ['request', 'answer', 'refused']
const each = (...services: string[]) =>
  services.flatMap((name) => losses.map((loss) => [name, loss] as const))

it.each(each(`${replies} 0`, `${replies} 1`, `${ownDelivery} 0`))(
  'a forwarding whose write "%s" fails (%s) is stored once and completely, even if it is repeated with another text',
  async (write, loss) => {
    const { net, reply, types, stored } = school({ [write]: loss })
    net.isReadable = false
    await reply('转交', '请阅')
    net.isReadable = true
    await reply('转交', '请阅示')
    const forwarded = ['转交 T3', '提交请示 T3']
    expect([types(), stored[ownDelivery]]).toEqual([forwarded, [{ biz_status: '已处理' }]])

    await reply('同意', '好')
    expect([types(), stored[requests]]).toEqual([
      [...forwarded, '同意 undefined'],
      [{ proc_state: '已批复' }],
    ])
  },
)

it('a delivery without a response is not repeated, even if the clock of the school is wrong', async () => {
  const { net, request, look, stored, seen } = school({ [`${deliveries} 0`]: 'answer' })
  Object.assign(net, { isReadable: false, clock: 15 * 60_000 })
  await request('修路')
  net.isReadable = true
  await look()
  expect([stored[deliveries]!.length, seen.at(-1)]).toEqual([1, '上次没有完成的提交已经完成'])
})

it('a second forwarding to the same colleague a week later is not mistaken for the first one', async () => {
  const { reply, look, types } = school({ [`${replies} 3`]: 'request' })
  await reply('转交', '请阅')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 24 * 60 * 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  await reply('转交', '再请阅')
  await look()
  expect(types()).toEqual(['转交 T3', '提交请示 T3', '转交 T3', '提交请示 T3'])
})

it('if a forwarding is already stored, a new text for it is not sent, and the user is told so', async () => {
  const { net, reply, seen } = school({ [`${replies} 0`]: 'answer' })
  net.isReadable = false
  await reply('转交', '请阅')
  net.isReadable = true
  await reply('转交', '请阅示')
  expect(seen).toContainEqual(expect.stringContaining('已经成功，之后的修改没有提交'))
})

it.each(each(`${requests} 0`, `${deliveries} 0`))(
  'a request whose write "%s" fails (%s) reaches its leaders once, if the user repeats a request that is not listed',
  async (write, loss) => {
    const { net, request, look, stored } = school({ [write]: loss })
    net.isReadable = false
    await request('修路')
    net.isReadable = true
    await look()
    if (!stored[requests]) await request('修路')
    await request('修桥')
    await look()
    expect(stored[requests]!.map(({ consult_name }) => consult_name)).toEqual(['修路', '修桥'])
    expect(stored[deliveries]!.map(({ request_id }) => request_id)).toEqual(
      stored[requests]!.map(({ id }) => id),
    )
  },
)

it('the search for a request that never arrived does not find a later one with another text', async () => {
  const { request, look, stored } = school({ [`${requests} 0`]: 'request' })
  await request('修路')
  await request('修路', '路坏了，请批示')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 30 * 60 * 1000 })
  await look()
  vi.useRealTimers()
  expect(stored[deliveries]).toHaveLength(1)
})

it('a request whose delivery got lost is stored once, even if the user fills in the form again', async () => {
  const { request, stored } = school({ [`${deliveries} 0`]: 'request' })
  await request('修路')
  await request('修路')
  expect([stored[requests], stored[deliveries]]).toMatchObject([[{}], [{}]])
  await request('修路')
  expect(stored[requests]).toHaveLength(2) // the third one is a new request
})

it('a request is stored once, even if the list could not deliver it before the form is filled in again', async () => {
  const { request, look, stored } = school({ [`${deliveries} 0`]: 'request', [`${deliveries} 1`]: 'request' })
  await request('修路')
  await look()
  await request('修路')
  expect([stored[requests], stored[deliveries]]).toMatchObject([[{}], [{}]])
})

it('the list does not repeat a delivery that has arrived, but says that it is complete', async () => {
  const { net, request, look, stored, seen } = school({ [`${deliveries} 0`]: 'answer' })
  net.isReadable = false
  await request('修路')
  net.isReadable = true
  const before = seen.length
  await look()
  expect([stored[deliveries]!.length, seen.slice(before)]).toEqual([1, ['上次没有完成的提交已经完成']])
})

it('a request that arrives late is found, even if another one was delivered in the meantime', async () => {
  const { request, look, stored } = school({ [`${deliveries} 0`]: 'request', [`${requests} 1`]: 'request' })
  await request('修路')
  await request('修桥')
  await look()
  stored[requests]!.push({ ...stored[requests]![0], id: 99, consult_name: '修桥' })
  await request('修桥')
  expect(stored[requests]).toHaveLength(2)
})

it('another request can be stored while the delivery of the first one is refused', async () => {
  const refused = [0, 1, 2].map((turn) => [`${deliveries} ${turn}`, 'refused'] as const)
  const { request, stored } = school(Object.fromEntries(refused))
  await request('修路')
  await request('修桥')
  expect(stored[requests]).toHaveLength(2)
})

it.each([0, 15])(
  'both requests are delivered if the second one follows %i minutes after the lost delivery of the first',
  async (minutes) => {
    const { request, look, stored } = school({
      [`${deliveries} 0`]: 'request',
      [`${deliveries} 1`]: 'request',
    })
    await request('修路')
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60 * 1000 })
    await request('修桥')
    await look()
    vi.useRealTimers()
    expect([stored[requests], stored[deliveries]]).toMatchObject([
      [{}, {}],
      [{}, {}],
    ])
  },
)

it.each<[Loss, number]>([
  ['request', 1],
  ['refused', 0],
])('a delivery that fails again after a day ("%s") is then stored %i times', async (loss, times) => {
  const { request, look, stored } = school({ [`${deliveries} 0`]: loss, [`${deliveries} 1`]: loss })
  await request('修路')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * 60 * 60 * 1000 })
  await look()
  await look()
  vi.useRealTimers()
  expect(stored[deliveries] ?? []).toHaveLength(times)
})
