import { expect, test } from './fixtures'
import { serveTable } from './tables'

test('rich text keeps what is on the allow-list, and nothing else', async ({ app, page }) => {
  const cases = [
    ['<h2>题</h2><ul><li><b>一</b></li></ul>', '<h2>题</h2><ul><li><b>一</b></li></ul>'],
    ['<p style="position:fixed;inset:0;color:red" class="sheet">文</p>', '<p style="color: red;">文</p>'],
    ['<map name="m"><area href="https://example.org"></map>', ''],
    ['<textarea>文</textarea><select><option>一</option></select><script>1</script>', ''],
    ['<a href="ftp://example.org">一</a><a href="/">二</a>', '<a>一</a><a>二</a>'],
    ['<a href="tel:110" onclick="alert(1)">一</a>', '<a href="tel:110">一</a>'],
    [
      '<img src="data:image/png;base64,AA"><img src="data:text/html,1">',
      '<img src="data:image/png;base64,AA"><img>',
    ],
    // On a phone, Capacitor would fetch the address in `u` with the reader's session.
    ...['_capacitor_http_interceptor_', 'a/../%5fcapacitor_http_interceptor_', '%E9%ZZ'].map((path) => [
      `<img alt="图" src="http://127.0.0.1/${path}?u=http://127.0.0.1:8712/">`,
      '<img alt="图">',
    ]),
  ]
  await app.signIn()
  await app.openScreen('NoticeCommonDetailPage', { content: cases.map(([sent]) => sent).join('<hr>') })
  expect((await page.locator('.rich').innerHTML()).split('<hr>')).toEqual(cases.map(([, shown]) => shown))
})

test('a tap on a link without a usable address opens the card around it', async ({ app, page }) => {
  await serveTable(page, 'srv_life_circle_theme_info_my_select', [
    { id: 1, theme_name: '报名', theme_content: '<p>见<a href="/form">报名表</a></p>' },
  ])
  await app.signIn()
  await app.openScreen('myThemeInfoList')
  await page.getByText('报名表').click()
  await app.isOn('CircleDetail')
})

test('a text with a table can only be read on a form, because a text box would lose the table', async ({
  app,
  page,
}) => {
  const main_activities = '<table><tr><td>08:30</td><td>开幕致辞</td></tr></table>'
  await page.route(/newsgather_apply_select/, async (route) => {
    const response = await route.fetch()
    const { data } = await response.json()
    await route.fulfill({ response, json: { state: 'SUCCESS', data: [{ ...data[0], main_activities }] } })
  })
  await app.signIn()
  await app.openScreen('collectingEditingApplyUpdatePelmo', { id: 4 })
  await expect(page.locator('td').last()).toHaveText('开幕致辞')
})

test('a picture in a text cannot sign the reader in as another user', async ({ app, school, page }) => {
  const server = school.address()
  const login = await page.request.post(`${server}/qvsyslogin`, {
    data: { user_number: 'S2001', pwd: '123456' },
  })
  const { qvssocookieid } = await login.json()
  await app.signIn('T1001')
  const registration = `${school.address(1)}/setssldomiancookie?QVSSOCOOKIEID=${qvssocookieid}`
  await app.openScreen('NoticeCommonDetailPage', { content: `请看<img src="${registration}">` })
  await expect(page.locator('.rich img')).toHaveJSProperty('complete', true)
  await app.openScreen('repairApplyAdd')
  await app.fill({ repair_type: '通信网络报修', repair_location: '3号楼', contact_phone: '13800000001' })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  const [latest] = (await school.stored('srv_oa_repair_srv_repair_apply')).slice(-1)
  expect(latest).toMatchObject({ create_user: 'T1001' })
})

test('the home tab shows everything else even if one bulletin fails to render', async ({ app, page }) => {
  await page.addInitScript(() => (window.reportError = () => {})) // this error is expected
  const data = [
    { id: 1, title: { toString: null } },
    { id: 2, title: '照常显示' },
  ]
  await page.route(/bulletin_select/, async (route) =>
    route.fulfill({ response: await route.fetch(), json: { state: 'SUCCESS', data } }),
  )
  await app.signIn()
  await app.sees('照常显示', '闸机二维码')
})

test.describe('at another school', () => {
  test.use({ schoolNumber: 'DRESK' })

  test('the user can retry a read that got no response', async ({ app, school }) => {
    await app.signIn()
    await app.sees('德瑞职业学院')
    await school.silence('srv_oa_meeting_meeting_room_use_select')
    await app.openScreen('MeetingRoom')
    await app.tap('retry')
    await expect(app.control('alertMeetingRoomInfo')).toBeVisible()
  })
})
