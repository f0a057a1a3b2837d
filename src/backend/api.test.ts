import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { fakeStage } from '../testing/fakeStage'
import { Api } from './api'
import { eq, oneOf, type Condition, type Query } from './records'

const toast = vi.fn()
const asked = vi.fn()
let api: Api

beforeEach(() => {
  api = new Api({ ...fakeStage().stage, toast })
  api.useSchool({
    name: '',
    number: '',
    sso: 'sso:',
    url: 'main:',
    third: 'third:',
    o2o: 'mall:',
    payurl: 'pay:',
  })
  vi.stubGlobal('fetch', (url: string, { body }: RequestInit) => {
    asked(url, body ? JSON.parse(String(body)) : body)
    return Promise.resolve(new Response('{"state":"SUCCESS"}'))
  })
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.clearAllMocks()
  vi.useRealTimers()
})

describe('a request', () => {
  const row: Query = { serviceName: 'srv_a', queryMethod: 'select' }
  it.each<['select' | 'post', Partial<Query>, string, object?]>([
    ['select', { queryMethod: 'selectOne' }, 'main:/qvsys/select?service=srv_a'],
    ['select', { queryMethod: 'selectByUser' }, 'main:/qvsys/selectByUser?service=srv_a'],
    ['select', { modle: 'pay' }, 'pay:/qvsys/select?service=srv_a'],
    ['select', { modle: 'third' }, 'third:/qvsys/select?service=srv_a&module=third'],
    ['post', { queryMethod: 'selectOne' }, 'main:/qvsys/selectOne?service=srv_a'],
    ['post', { queryMethod: 'selectOne', modle: 'pay' }, 'pay:/qvsys/selectOne?module=pay'],
    ['post', { queryMethod: 'add', modle: 'pay' }, 'pay:/qvsys/select?module=pay'],
    ['post', { modle: 'third' }, 'third:/qvsys/select?module=third'],
    ['post', { modle: 'o2o', url: 'shop/pay' }, 'mall:/shop/pay'],
    [
      'post',
      { interfaceName: 'commonUpdate' },
      'main:/qvsys/select?service=srv_a',
      { interfaceName: 'update' },
    ],
    [
      'post',
      { interfaceName: 'startProc' },
      'main:/qvsys/select?service=srv_a',
      { interfaceName: 'startProc' },
    ],
    ['post', { serviceName: undefined, queryMethod: 'approval' }, 'main:/qvsys/approval?service=undefined'],
    ['post', { serviceName: 'a&b=c' }, 'main:/qvsys/select?service=a%26b%3Dc'],
  ])('by %s with %j goes to %s', async (way, changes, address, sent = {}) => {
    await api[way]({ ...row, ...changes })
    const [url, body] = asked.mock.lastCall!
    expect(url).toBe(address)
    expect(body).toMatchObject(sent)
    expect(Object.keys(body)).not.toEqual(expect.arrayContaining(['modle']))
  })

  it.each<[Partial<Query>, string?]>([
    [{ modle: 'pay' }, '支付服务地址为空!'],
    [{ modle: 'o2o', url: 'x' }, 'o2o模块服务地址为空!'],
    [{ modle: 'third' }],
  ])('with %j is not sent if its server has no address', async (changes, said) => {
    Object.assign(api, { payUrl: '', o2oUrl: '', thirdUrl: '' })
    expect(await api.post({ ...row, ...changes })).toBeUndefined()
    expect(asked).not.toHaveBeenCalled()
    expect(toast.mock.lastCall?.[0]).toBe(said)
  })
})

it.each<[Condition, number]>([
  [eq('id', ''), 0],
  [eq('id', null), 0],
  [oneOf('id', []), 0],
  [eq('id', 0), 1],
  [{ colName: 'id', ruleType: 'isnull' }, 1],
])('sends a read only if its condition has the value that it needs: %j', async (key, times) => {
  const condition = [key, eq('state', '正常')]
  const answer = await api.select({ serviceName: 'srv_a', queryMethod: 'select', condition })
  expect(asked).toHaveBeenCalledTimes(times)
  expect(answer).toEqual(times ? { state: 'SUCCESS' } : { data: [] })
})

it('escapes the name of a stored file in its URL, but not the slashes between its folders', () => {
  expect(api.fileAddress('/2018/a&b=#1.png')).toBe('main:/download?scgj=1&filePath=/2018/a%26b%3D%231.png')
})

it.each([
  ['select', 7],
  ['selectRx', 20],
  ['postVersion', 20],
] as const)('%s times out after %i s, and ignores a later response', async (way, seconds) => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  let answer = (_: Response) => {}
  vi.stubGlobal('fetch', () => new Promise<Response>((resolve) => (answer = resolve)))
  const read = api[way]({ serviceName: 'srv_a', queryMethod: 'select' })
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
  expect(await Promise.race([read, 'waiting'])).toBe('waiting')
  await vi.advanceTimersByTimeAsync(1)
  answer(new Response('{"data":[]}'))
  expect(await read).toBeUndefined()
})

it('gives up a request without a timeout of its own after five minutes', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  const request = api.post_url('sso:/modifyPwd', {})
  await vi.advanceTimersByTimeAsync(4 * 60_000)
  expect(await Promise.race([request, 'waiting'])).toBe('waiting')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await request).toBeUndefined()
})

it.each([
  ['<h1>502</h1>'],
  [''],
  ['"The data couldn’t be read."'],
  ['{"code":500,"msg":"系统繁忙","data":null}'], // from a gateway or a firewall
  ['{"code":500,"msg":"系统繁忙","data":[]}'],
])('treats the body %j as no response, to a read and to a write', async (text) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('fetch', async () => new Response(text))
  expect(await api.select({ queryMethod: 'select' })).toBeUndefined()
  expect(await api.post({ queryMethod: 'add' })).toBeUndefined()
})

it('does not take every JSON for an empty list', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('fetch', async () => new Response('{"success":false,"data":[]}'))
  expect(await api.select({ queryMethod: 'select' })).toBeUndefined()
})

it.each([
  ['{"data":null}', {}],
  ['{"state":"SUCCESS","data":null}', { state: 'SUCCESS', data: [] }],
  ['{"data":[null,{"id":1}]}', { data: [{ id: 1 }] }],
  ['null', null],
])('returns the answer %s without null rows', async (text, answer) => {
  vi.stubGlobal('fetch', async () => new Response(text))
  expect(await api.select({ queryMethod: 'select' })).toStrictEqual(answer)
})
