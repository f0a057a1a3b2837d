import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Query, Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { listener } from './server'
import { where } from './testing'
import type { Door } from './visit'

const school = new School(schools[0])
const servers = new Map<Door, Server>()
let cookies = new Map<string, string>()

beforeAll(async () => {
  for (const door of ['sso', 'business', 'pay'] as const) {
    const server = createServer(listener(() => school, door))
    await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
    servers.set(door, server)
  }
})
afterAll(() => servers.forEach((server) => server.close()))
beforeEach(() => {
  school.reset()
  cookies = new Map()
})

async function visit(
  door: Door,
  path: string,
  body: Query | FormData = {},
  method = 'POST',
): Promise<Response> {
  const { port } = servers.get(door)!.address() as AddressInfo
  const response = await fetch(`http://127.0.0.1:${port}${path}`, {
    method,
    headers: { cookie: [...cookies].map((one) => one.join('=')).join('; ') },
    body: method === 'GET' ? undefined : body instanceof FormData ? body : JSON.stringify(body),
  })
  for (const cookie of response.headers.getSetCookie()) {
    const [, name, value] = /^(.+?)=(.*?);/.exec(cookie)!
    cookies.set(name!, value!)
  }
  return response
}

const post = async (...request: Parameters<typeof visit>): Promise<Row> => (await visit(...request)).json()

async function signIn(user_number: string, pwd = '123456'): Promise<Row> {
  const answer = await post('sso', '/qvsyslogin', { user_number, pwd })
  for (const door of ['business', 'pay'] as const) {
    await post(door, `/setssldomiancookie?QVSSOCOOKIEID=${answer.qvssocookieid}`)
  }
  return answer
}

const account = () =>
  post('business', '/qvsys/selectByUser?service=userService_select', { serviceName: 'userService_select' })

test('a server knows the user only after it has received the session', async () => {
  expect(await post('sso', '/qvsyslogin', { user_number: 'S2001', pwd: '123456' })).toMatchObject({
    state: 'SUCCESS',
  })
  expect(await account()).toMatchObject({ state: 'FAILURE' })
  await signIn('S2001')
  expect(await account()).toMatchObject({ state: 'SUCCESS', data: [{ user_disp: '张三', user_type: '2' }] })
  await post('sso', '/qvsysexit')
  expect(await account()).toMatchObject({ state: 'FAILURE' })
})

test.each(['S2001', '13800002001', '990101200509212012'])('%s signs in 张三', async (name) => {
  await signIn(name)
  expect(await account()).toMatchObject({ data: [{ user_number: 'S2001' }] })
})

test('the code sent to the phone replaces a forgotten password, even after five wrong ones, and works only once', async () => {
  const terminal = vi.spyOn(console, 'log').mockReturnValue()
  for (let times = 0; times < 5; times++) await signIn('T1001', 'forgotten')
  const lookup = {
    serviceName: 'user_forget_password_select',
    condition: [{ colName: 'user_number', value: 'T1001' }],
  }
  const found = await post('business', '/qvsys/anonymous/select', lookup)
  const phone_no = '138****0001' // the app sends it back as it is
  expect(found.data).toEqual([{ mobile: phone_no }])
  await post('business', '/anonymous/qvtch/authCode', { data: [{ phone_no }] })
  const change = (verify_code: unknown, user_number = 'T1001') =>
    post('business', '/anonymous/qvtch/altpas', {
      data: [{ user_number, phone_no, verify_code, password: 'neu' }],
    })
  const { code } = await (await visit('business', '/school/sms', {}, 'GET')).json()

  expect(terminal.mock.calls.join()).toContain(code) // printed in the terminal
  expect(await change('000000')).toMatchObject({ state: 'FAILURE' })
  expect(await change(code, 'T1002')).toMatchObject({ state: 'FAILURE' }) // somebody else's account
  expect(await change(code)).toMatchObject({ state: 'SUCCESS' })
  expect(await change(code)).toMatchObject({ state: 'FAILURE' })
  expect(await signIn('T1001')).toMatchObject({ state: 'FAILURE' })
  expect(await signIn('T1001', 'neu')).toMatchObject({ state: 'SUCCESS' })
})

test('the identity-card number, the name and the captcha reset the password', async () => {
  await visit('sso', '/verificationCode?0.5', {}, 'GET')
  const { text } = await (await visit('business', '/school/code', {}, 'GET')).json()
  const reset = (real_name: string, verificationCode = text) =>
    post('sso', '/resetpwd', { id_card: '990101200509212012', real_name, verificationCode })
  expect(await reset('张三', 'XXXX')).toMatchObject({ state: 'FAILURE' })
  expect(await reset('李四')).toMatchObject({ state: 'FAILURE' })
  expect(await reset('张三')).toMatchObject({ state: 'SUCCESS' })
  expect(await signIn('S2001', '212012')).toMatchObject({ state: 'SUCCESS' })
})

test('after five wrong identity numbers for a name, the right one is refused too', async () => {
  await visit('sso', '/verificationCode?0.5', {}, 'GET')
  const { text } = await (await visit('business', '/school/code', {}, 'GET')).json()
  const reset = (digits: number) =>
    post('sso', '/resetpwd', {
      id_card: `99010120050921${digits}`,
      real_name: '张三',
      verificationCode: text,
    })
  for (const digits of [2007, 2008, 2009, 2010, 2011]) await reset(digits)
  expect(await reset(2012)).toMatchObject({ resultMessage: expect.stringContaining('次数过多') })
})

test('after five wrong passwords the right one is refused too, but two typos lock nobody out', async () => {
  const outcomes = async (...passwords: string[]) => {
    const answers = []
    for (const password of passwords) answers.push((await signIn('S2001', password)).state)
    return answers
  }
  const [no, yes] = ['FAILURE', 'SUCCESS']
  expect(await outcomes('1', '2', '123456')).toEqual([no, no, yes])
  expect(await outcomes('1', '2', '3', '4', '5', '123456')).toEqual([no, no, no, no, no, no])
})

test('a phone gets only five codes in a row, and a code can be guessed only five times', async () => {
  vi.spyOn(console, 'log').mockReturnValue()
  const data = [{ phone_no: '13800000001', user_number: 'T1001', verify_code: 'x', password: 'neu' }]
  for (const path of ['authCode', 'altpas']) {
    const ask = async () => (await post('business', `/anonymous/qvtch/${path}`, { data })).resultMessage
    for (let times = 0; times < 5; times++) expect(await ask()).not.toMatch('过')
    expect(await ask()).toMatch(/过于频繁|次数过多/)
  }
})

test('a new password ends the other sessions of the user, and a new phone number is told to the old one', async () => {
  vi.spyOn(console, 'log').mockReturnValue()
  await signIn('S2001')
  const elsewhere = cookies
  cookies = new Map()
  await signIn('S2001')
  await post('sso', '/modifyPwd', { pwd: '123456', newpwd: 'neu' })
  expect((await account()).state).toBe('SUCCESS')
  const change = {
    serviceName: 'userService',
    condition: where({ uid: '2001' }),
    data: [{ mobile: '13900000000' }],
  }
  await post('business', '/qvsys/commonUpdate', change)
  expect(school.messages.at(-1)).toMatchObject({ phone: '13800002001' })
  cookies = elsewhere
  expect((await account()).state).toBe('FAILURE')
})

test.each<[string, Query]>([
  ['/qvsys/anonymous/commonAdd', { serviceName: 'srv_app_version_control', data: [{ fileurl: '/x' }] }],
  [
    '/qvsys/anonymous/select?module=pay',
    { serviceName: 'srv_app_version_control', queryMethod: 'commonAdd' },
  ],
  ['/qvsys/anonymous/select', { serviceName: 'userService_select' }],
  ['/qvsys/commonAdd', { serviceName: 'srv_life_circle_theme_info', data: [{}] }],
])('without a session, %s with %j is refused', async (path, query) => {
  expect(await post('business', path, query)).toMatchObject({ resultMessage: '您还没有登录或登录已失效' })
})

test('"selectOne" returns the row itself, and "select" returns a list', async () => {
  await signIn('T1001')
  const one = (method: string, uid: string) => {
    const condition = [{ colName: 'uid', ruleType: 'eq', value: uid }]
    const query = {
      serviceName: 'userService_select',
      queryMethod: 'selectOne',
      colNames: ['user_disp'],
      condition,
    }
    return post('business', `/qvsys/${method}?service=userService_select`, query)
  }
  expect(await one('selectOne', '1002')).toEqual({ user_disp: '李四' })
  expect(await one('selectOne', '9')).toEqual({})
  expect(await one('select', '1002')).toMatchObject({ data: [{ user_disp: '李四' }], page: { total: 1 } })
})

test('uploaded files join a group, and the address of a thumbnail returns the full picture', async () => {
  await signIn('T1001')
  const upload = async (file_no: string, ...names: string[]) => {
    const form = new FormData()
    for (const name of names) form.append('file', new Blob([name]), name)
    if (file_no) form.append('file_no', file_no)
    return post('business', '/upload?serviceName=srv_qvfile_service&interfaceName=add', form)
  }
  const first = await upload('', '照片.png')
  const more = (await upload(String(first.file_no), 'a.png', 'b.pdf')) as unknown as Row[]
  expect(more.map((file) => file.file_no)).toEqual([first.file_no, first.file_no])
  const thumbnail = String(first.fileurl).replace('.', '_fwsu_300.')
  const picture = await visit('business', `/download?scgj=1&filePath=${thumbnail}`, {}, 'GET')
  expect([picture.headers.get('content-type'), await picture.text()]).toEqual(['image/png', '照片.png'])
})

test.each([
  [{ lost: 'answer' }, 504, 1],
  [{ lost: 'request' }, 504, 0],
  [{ refusal: { state: 'FAILURE' } }, 200, 0],
  [{ delay: 1 }, 200, 1],
])('the next repair request is lost, refused or delayed as planned: %o', async (plan, status, stored) => {
  await signIn('T1001')
  const serviceName = 'srv_oa_repair_srv_repair_apply'
  const rows = async () => (await visit('business', `/school/stored?table=${serviceName}`, {}, 'GET')).json()
  const before = (await rows()).length
  const apply = () =>
    visit('business', '/qvsys/startProc', {
      serviceName,
      proc_name: 'proc-oa-repair-proc-repair-apply',
      data: [{ repair_location: '3号楼' }],
    })
  await post('business', '/school/next', { service: serviceName, ...plan })
  expect((await apply()).status).toBe(status)
  expect(await rows()).toHaveLength(before + stored)
  await apply() // the plan applies only once
  expect(await rows()).toHaveLength(before + stored + 1)
})

test('the user is unknown after the control API has ended all sessions', async () => {
  await signIn('T1001')
  await post('business', '/school/endSessions')
  expect(await account()).toMatchObject({ state: 'FAILURE' })
})

test('a service that the user has no right to is not listed, and refuses the request', async () => {
  const repair = {
    serviceName: 'srv_rear_car_config',
    queryMethod: 'commonUpdate',
    condition: where({ id: 1 }),
    data: [{ state: '维修' }],
  }
  const outcomes = []
  for (const user of ['S2001', 'T1002']) {
    await signIn(user)
    const rights = await post('business', '/qvsys/selectByUser', { serviceName: 'srv_user_service_select' })
    const isListed = (rights.data as Row[]).some(
      (row) => row.service_interface_name === 'srv_rear_car_config_update',
    )
    const { state } = await post('business', '/qvsys/commonUpdate', repair)
    outcomes.push([isListed, state])
  }
  expect(outcomes).toEqual([
    [false, 'FAILURE'],
    [true, 'SUCCESS'],
  ])
})

test('the payment server accepts an update at its address for reads, the business server does not', async () => {
  await signIn('T1001')
  const photo = async (door: Door, photo_url: string) => {
    const condition = [{ colName: 'uid', ruleType: 'eq', value: '1001' }]
    const query = {
      serviceName: 'userService',
      queryMethod: 'commonUpdate',
      condition,
      data: [{ photo_url }],
    }
    await post(door, door === 'pay' ? '/qvsys/select?module=pay' : '/qvsys/select', query)
    return school.account('T1001')?.photo_url
  }
  expect([await photo('pay', '/a.png'), await photo('business', '/b.png')]).toEqual(['/a.png', '/a.png'])
})
