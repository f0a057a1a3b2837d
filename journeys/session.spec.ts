import { expect, test } from './fixtures'

test('a user names the school, signs in and is still signed in after a restart', async ({ app, school }) => {
  await app.signIn('T1001')
  await app.start()
  await app.isOn('TabsPage')

  const account = { user_number: 'T1001', pwd: '123456' }
  expect(await school.hears('/qvsyslogin')).toEqual({ ...account, dev_token: null })
  expect(await school.hears('/qvsyslogin?api')).toEqual({ ...account, dev_token: expect.any(String) })
})

test('what is wrong at the login is said, and can be put right', async ({ app, school, page }) => {
  await app.start()
  await app.tap('login')
  await app.sees('请先确认学校再进行登陆!')

  await app.fill({ sname: school.info.name.slice(0, 2), name: ' T1001 ' })
  await app.tap('login')
  await app.sees('请输入密码')

  await app.fill({ pwd: 'wrong' })
  await app.tap('login')
  await app.sees('密码错误')

  await page.route('**/qvsyslogin', (route) => route.abort())
  await app.tap('login')
  await app.sees('服务器连接异常,请稍候在试!')

  await page.unroute('**/qvsyslogin')
  await app.fill({ pwd: '123456' })
  await app.tap('login')
  await app.isOn('TabsPage')
})

test('a forgotten password is replaced with a code sent by SMS', async ({ app, school }) => {
  await app.start()
  await app.fill({ sname: school.info.name.slice(0, 2), name: 'S2001' })
  await app.tap('forgetPwd')
  await app.tap('sendCode')
  await app.sees('获取验证码成功!', '(5分钟内有效)')

  await app.fill({ vercode: await school.lastSms(), newpwd: 'new', ensurepwd: 'other' })
  await app.tap('subind')
  await app.sees('两次密码不一致')
  await app.fill({ ensurepwd: 'new' })
  await app.tap('subind')
  await app.sees('密码修改成功,请重新登陆!')

  await app.fill({ pwd: 'new' })
  await app.tap('login')
  await app.isOn('TabsPage')
})

test('the back button closes what floats, then the screen, and leaves the app last', async ({ app }) => {
  await app.signIn()
  await app.push('tapped', { type: 'news', id: '1' })
  await app.isOn('NoteDetailPage')
  await app.goBack()
  await app.hasLeft('NoteDetailPage')
  await app.goBack()
  await app.sees('再按一次退出应用')
})
