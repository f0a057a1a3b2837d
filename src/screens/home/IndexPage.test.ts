import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Response, Row } from '../../backend/records'
import { fakeApp, goBackFromWaits, hold, rows, settled } from '../../testing/fakeApp'
import { IndexPage } from './IndexPage'

const entries = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ app_name: `${index + 1}`, app_url: `screen${index + 1}` }))

/** Starts the home tab with `kept` in the store. `answers` has the school's responses by service name. */
async function start(kept: Row = {}, answers: Record<string, Response> = {}, isSignedIn = true) {
  const fake = fakeApp({
    user: null,
    stored: Object.fromEntries(Object.entries(kept).map(([key, value]) => [key, text(value)])),
    answer: ({ serviceName }) => answers[serviceName!],
    replies: { alert: [0] },
  })
  vi.spyOn(fake.app.session, 'autologin').mockResolvedValue(isSignedIn)
  const home = new IndexPage(fake.app)
  await home.init()
  await settled()
  return { ...fake, home }
}

const text = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value))

describe('the start of the home tab', () => {
  it('sends its requests in a fixed order after the login', async () => {
    const { asked } = await start()
    const names = asked.map(({ serviceName, condition }) =>
      `${serviceName} ${condition?.[0]?.value ?? ''}`.trim(),
    )
    expect(names).toEqual([
      'userService_select',
      'userMenuService_select 是',
      'srv_oa_pubinfo_bulletin_select 是',
      'deptService_select',
      'srv_oa_pubinfo_bulletin_select 公告',
      'srv_oa_pubinfo_bulletin_select 迎新图',
      'srv_sys_dictionary_select',
      'srv_user_service_select',
      'srv_qrcode_content_select',
      'srv_to_be_done_t_select',
      'srv_app_version_control_select Android版',
      'srv_stu_new_register_set_select',
    ])
  })

  it('shows the cached rows and sends no request if the login fails', async () => {
    const kept = {
      index_menu_list: entries(10),
      index_banner_list: [{ id: 1 }],
      all_dept_list: [{ dept_number: 'D1' }],
      index_ann_list: [{ id: 2 }],
      index_news_list: [{ id: 3 }],
    }
    const { home, asked, toasts } = await start(kept, {}, false)
    const shown = [home.menu, home.banners, home.departments, home.announcements, home.news]
    expect(shown.map((list) => list.rows)).toEqual(Object.values(kept))
    expect([asked, toasts]).toEqual([[], []])
  })

  it('reads everything once when a later login succeeds', async () => {
    const { app, home, asked } = await start({}, {}, false)
    home.ionViewDidLoad()
    await settled()
    for (let login = 0; login < 2; login++) app.events.publish('signed_in')
    expect(
      asked.map(({ serviceName }) => serviceName).filter((name) => name === 'userMenuService_select'),
    ).toHaveLength(1)
  })

  it('caches the responses for the next start, but no empty ones', async () => {
    const { home, kept } = await start(
      { index_ann_list: [{ id: 2 }], index_banner_list: [{ id: 1 }] },
      { userMenuService_select: { data: entries(10) }, srv_oa_pubinfo_bulletin_select: { data: [] } },
    )
    await expect.poll(() => home.announcements.status).toBe('list')
    expect(JSON.parse(kept.index_menu_list!)).toEqual(entries(10))
    expect(kept.index_banner_list).toBe('[{"id":1}]')
    expect([home.banners.rows, home.announcements.rows]).toEqual([[], [{ id: 2 }]])
  })
})

it.each([
  ['biz=new_enrol&id=2', [['ReportCode', { step_tch_id: '2', user_id: '7' }]], []],
  ['tno=30&u=2002', [], ['您没有权限操作当前二维码!']], // a code for staff
])(
  'a code "%s" that a new student scans right after the first login waits for the account',
  async (code, screens, told) => {
    const { app, held, opened, toasts } = fakeApp({
      user: null,
      answer: { userService_select: hold },
      device: { scanner: { scan: async () => code } },
    })
    const scan = new IndexPage(app).scanCode()
    await settled()
    await held[0]!.release(rows({ uid: '7', user_number: 'S1', user_type: 2 }))
    await scan
    expect([opened, toasts]).toEqual([screens, told])
  },
)

it.each([
  ['the account could not be read', false, ['没有收到答复，请稍候再试']],
  ['the user has gone back instead of waiting for the account', true, []],
])('a scanned code opens nothing if %s', async (_, hasGoneBack, told) => {
  const { app, opened, seen } = fakeApp({
    user: null,
    answer: () => (hasGoneBack ? rows({ uid: '7', user_type: 2 }) : undefined),
    device: { scanner: { scan: async () => 'biz=new_enrol&id=2' } },
  })
  if (hasGoneBack) goBackFromWaits(app.stage)
  await new IndexPage(app).scanCode()
  expect([opened, seen]).toEqual([[], told])
})

describe('the question whether to sign in again', () => {
  const question = '您的登陆信息已经过期,是否需要重新登陆?'
  // In July, no country changes its clocks.
  beforeEach(() => vi.useFakeTimers({ now: new Date(2018, 6, 31, 8, 0, 0), toFake: ['Date'] }))
  afterEach(() => vi.useRealTimers())

  it.each([
    ['2018-07-01 08:00:00', 0],
    ['2018-07-01 07:59:59', 1],
    ['', 0],
  ])('after a login at "%s" appears %i times', async (loging_starttime, questions) => {
    const { seen } = await start({ loging_starttime })
    expect(seen.filter((text) => text === question)).toHaveLength(questions)
  })

  it("deletes the user's data and opens the login screen when it is confirmed", async () => {
    const { app, kept } = fakeApp({ stored: { loging_starttime: '2018-01-01 08:00:00' }, answer: {} })
    const setRoot = vi.spyOn(app.stage, 'setRoot')
    setRoot.mockImplementation(async () => expect([kept, app.users.user]).toEqual([{}, undefined]))
    await new IndexPage(app).init()
    expect(setRoot).toHaveBeenCalledWith('LoginPage')
  })
})

describe('the menu entry for fees', () => {
  const period = { state: '老生在线缴费', start_time: '2018-08-20 08:00:00', end_time: '2018-09-30 18:00:00' }
  const settings = (...rows: Row[]) => ({ srv_stu_new_register_set_select: { data: rows } })
  afterEach(() => vi.useRealTimers())

  it.each([
    ['2018-08-20 07:59:59', [period], '在线缴费暂未开始'],
    ['2018-08-20 08:00:00', [period], undefined],
    ['2018-09-30 17:59:59', [period], undefined],
    ['2018-09-30 18:00:00', [period], '在线缴费已经结束'],
    ['2030-01-01 00:00:00', [{ ...period, end_time: '' }], undefined],
    ['2030-01-01 00:00:00', [{ ...period, state: '新生报到' }], undefined],
    ['2018-09-01 00:00:00', [period, { ...period, start_time: '2018-09-02' }], '在线缴费暂未开始'],
    ['2018-09-01 00:00:00', [{ ...period, start_time: '?' }], '在线缴费暂未开始'],
    ['2030-01-01 00:00:00', [{ ...period, end_time: '?' }], undefined],
  ])('at %s with the settings %j shows the message %s', async (now, rows, reason) => {
    vi.useFakeTimers({ now: new Date(now.replace(' ', 'T')), toFake: ['Date'] })
    const { home, opened, toasts } = await start({}, settings(...rows))
    await home.menuAllPush({ app_icon: '', app_name: '线上缴费', app_url: 'PayCostList' })
    expect(toasts.at(-1)).toBe(reason)
    expect(opened).toEqual(reason ? [] : [['PayCostList', { previousPage: home, isOpt: 0 }]])
  })

  it('opens the fees in a new period, even if the app was started before the school set that period', async () => {
    const answers = settings(period)
    const { home, opened } = await start({}, answers)
    Object.assign(answers, settings({ ...period, end_time: '' }))
    await home.menuAllPush({ app_icon: '', app_name: '线上缴费', app_url: 'PayCostList' })
    expect(opened).toHaveLength(1)
  })

  it('does not open the fees later if the user goes back instead of waiting for the period', async () => {
    const answers = settings(period)
    const { app, home, opened, toasts } = await start({}, answers)
    Object.assign(answers, settings({ ...period, end_time: '' }))
    const before = toasts.length
    goBackFromWaits(app.stage)
    await home.menuAllPush({ app_icon: '', app_name: '线上缴费', app_url: 'PayCostList' })
    await settled()
    expect([opened, toasts.slice(before)]).toEqual([[], []])
  })
})
