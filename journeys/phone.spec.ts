import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { expect, test, type App } from './fixtures'
import { becomePhone, type NativeSide } from './phone'

test('the app starts without keys for notifications, and asks for no permission', async ({ app, page }) => {
  const asked: string[] = []
  await becomePhone(page, {
    JPush: {
      startJPush: () => Promise.reject(new Error('极光推送初始化失败')),
      checkPermissions: () => ({ permission: 'prompt' }),
      requestPermissions: () => void asked.push('notifications'),
    },
  })
  await app.signIn()
  await expect(page.locator('ion-alert')).toHaveCount(0)
  expect(asked).toEqual([])
})

test("the next user never sees the previous user's account, even if a web page answers in place of the school", async ({
  app,
  page,
  school,
}) => {
  await becomePhone(page, {})
  await app.signIn('S2001')
  await app.control('menuAllPush').waitFor()
  await school.silence('qvsysexit')
  await app.signOut()

  const registration = /\/setssldomiancookie/
  await page.route(registration, (route) =>
    route.fulfill({ contentType: 'text/html', body: '<h1>系统维护中</h1>' }),
  )
  await app.fill({ sname: school.info.name.slice(0, 2), name: 'T1001', pwd: '123456' })
  await app.tap('login')
  await app.tap('PersonPage')
  await app.sees('您还没有登录或登录已失效')
  await expect(page.getByText('张三')).toHaveCount(0)

  await page.unroute(registration)
  await app.start()
  await app.tap('PersonPage')
  await app.sees('王老师')
})

test('push notifications start only after the sign-in, and the school gets the registration id', async ({
  app,
  page,
  school,
}) => {
  const asked: string[] = []
  await becomePhone(page, {
    JPush: {
      startJPush: () => void asked.push('start'),
      checkPermissions: () => ({ permission: 'prompt' }),
      requestPermissions: () => void asked.push('permission'),
      getRegistrationID: () => ({ registrationId: 'r1' }),
    },
  })
  await app.start()
  await app.control('login').waitFor()
  await page.waitForTimeout(500)
  expect(asked).toEqual([])

  await app.signIn()
  await expect.poll(() => asked).toEqual(['start', 'permission'])
  await app.tap('NoticeListPage')
  await expect.poll(() => school.hears('/qvsyslogin?api')).toMatchObject({ channel_id: 'r1' })
})

test('a notification that was tapped while the app was closed opens its screen', async ({ app, page }) => {
  const push: NativeSide = { getRegistrationID: () => ({ registrationId: 'r1' }) }
  await becomePhone(page, { JPush: push })
  await app.signIn()

  push.kept = () => ({
    notificationOpened: { content: '入账50元', rawData: { extra: { type: 'wallet', opt: 'balance' } } },
  })
  await app.start()
  await app.isOn('WalletIndexPage')
})

test('a top-up through WeChat tells whether it was paid, cancelled, left unanswered or impossible', async ({
  app,
  page,
  school,
  userAgent,
}) => {
  let isInstalled = true
  let isWanted = false
  let onOpen: (() => void) | undefined
  await becomePhone(page, {
    CapacitorWechat: {
      isInstalled: () => ({ installed: isInstalled }),
      initialize: ({ appId }) => expect(appId).toBe('wx0000000000000000'),
      async sendPaymentRequest(request) {
        const { partnerId, prepayId, nonceStr, timeStamp, sign } = request as Record<string, string>
        const signed = `appid=wx0000000000000000&noncestr=${nonceStr}&package=Sign=WXPay&partnerid=${partnerId}&prepayid=${prepayId}&timestamp=${timeStamp}&key=only-for-trying-out`
        expect(sign).toBe(createHash('md5').update(signed).digest('hex').toUpperCase())
        expect(Number(timeStamp)).toBeCloseTo(Date.now() / 1000, -2)
        onOpen?.()
        if (onOpen) return new Promise(() => {})
        if (!isWanted) throw new Error('User cancelled')
        const headers = { 'User-Agent': userAgent! }
        await fetch(partnerId!, { method: 'POST', headers, body: JSON.stringify({ prepay_id: prepayId }) })
      },
    },
  })
  await app.signIn('T1001')
  await app.open('我的钱包')
  await app.tap('PayChongzhiPage')
  await page.getByText('50元').click()
  await app.tap('serSbuOrder')
  await app.sees('充值失败!')
  isWanted = true
  await app.tap('serSbuOrder')
  await app.sees('充值成功!', '￥570.80')

  // The user comes back through the app switcher, and WeChat reports no result.
  await app.tap('PayChongzhiPage')
  await page.getByText('50元').click()
  const inWechat = new Promise<void>((opened) => (onOpen = opened))
  await app.tap('serSbuOrder')
  await inWechat
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await app.sees('没有收到答复，再次充值前请先核对账单')
  await app.answer('确定')
  await app.tap('serSbuOrder')
  await app.sees('仍要再次提交吗')
  isInstalled = false
  await app.answer('再次提交')
  await app.sees('请先安装微信客户端再进行支付!')
  expect(await school.stored('wechat_orders')).toHaveLength(3)
})

test('an attachment opens on a phone where the app may only use its own folder', async ({ app, page }) => {
  const disk = new Map<unknown, unknown>()
  const opened: unknown[] = []
  const own =
    (act: NativeSide[string]): NativeSide[string] =>
    (file) => {
      if (file.directory !== 'CACHE') throw new Error('no permission')
      return act(file)
    }
  await becomePhone(page, {
    Filesystem: {
      getUri: () => ({ uri: 'file:///own' }),
      stat: own(({ path }) => {
        if (!disk.has(path)) throw new Error('no such file')
      }),
      writeFile: own(({ path, data }) => void disk.set(path, data)),
      rename: own(({ from, to }) => void disk.set(to, disk.get(from))),
    },
    FileOpener: { open: ({ filePath }) => void opened.push(filePath) },
  })
  await app.signIn()
  await app.tap('NoticeListPage')
  await app.page.getByText('关于元旦放假安排的通知').click()
  await app.page.getByText('放假值班表.txt').click()
  await expect.poll(() => opened).toHaveLength(1)
  const data = disk.get(String(opened[0]).replace('file:///own/', ''))
  expect(Buffer.from(String(data), 'base64').toString()).toContain('王老师')
})

test('the first of two pictures from the album becomes the profile picture', async ({ app, page }) => {
  await becomePhone(page, {
    Camera: { pickImages: () => ({ photos: [{ path: 'file:///a.jpg' }, { path: 'file:///b.jpg' }] }) },
  })
  const read: string[] = []
  await page.route('**/_capacitor_file_/*', (route) => {
    read.push(new URL(route.request().url()).pathname)
    return route.fulfill({ path: 'public/assets/img/icon-logo.png' })
  })
  await changePortrait(app)
  expect(read).toEqual(['/_capacitor_file_/a.jpg'])
})

for (const device of ['a phone', 'a browser'])
  test(`${device} uploads a mirrored selfie upright, and without the place where it was taken`, async ({
    app,
    page,
    school,
  }) => {
    const wide = readFileSync('public/assets/banner/banner_tavro.jpg')
    const exif = 'Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x07\0\0\0\0\0\0N 31' // 7: lies on its side
    const segment = Buffer.from(`\xff\xe1\0${String.fromCharCode(exif.length + 2)}${exif}`, 'latin1')
    const selfie = Buffer.concat([wide.subarray(0, 2), segment, wide.subarray(2)])
    if (device === 'a phone') {
      await becomePhone(page, {
        Camera: { pickImages: () => ({ photos: [{ path: 'file:///%E7%85%A7%E7%89%87.jpg' }] }) },
      })
      await page.route('**/_capacitor_file_/*', (route) =>
        route.fulfill({ contentType: 'image/jpeg', body: selfie }),
      )
    }
    // Chromium on Windows saves pictures from websites as ".jfif".
    page.on('filechooser', (chooser) =>
      chooser.setFiles({ name: '照片.jfif', mimeType: 'image/jpeg', buffer: selfie }),
    )
    await changePortrait(app)

    const { fileurl, src_name } = (await school.stored('srv_qvfile_service')).at(-1)!
    expect(src_name).toBe('照片.jpg')
    const stored = await page.evaluate(
      async (address) => {
        const photo = await (await fetch(address)).blob()
        const { width, height } = await createImageBitmap(photo, { imageOrientation: 'none' })
        return { width, height, text: await photo.text() }
      },
      `${school.address(1)}/download?filePath=${String(fileurl)}`,
    )
    expect(stored).toMatchObject({ width: 360, height: 780, text: expect.not.stringContaining('N 31') })
  })

test('a repair request waits for pictures that the phone is still resizing', async ({
  app,
  page,
  school,
}) => {
  const photos = [{ path: 'file:///a.jpg' }]
  await becomePhone(page, {
    Camera: { pickImages: () => new Promise((done) => setTimeout(done, 3000, { photos })) },
  })
  await page.route('**/_capacitor_file_/*', (route) =>
    route.fulfill({ path: 'public/assets/img/icon-logo.png' }),
  )
  await app.signIn('T1001')
  await app.open('在线报修')
  await app.tap('add')
  await app.fill({ repair_type: '其他', repair_location: '3号楼', contact_phone: '13800000001' })
  await app.tap('addImage')
  await page.getByRole('button', { name: '相册' }).click()
  await app.tap('apply')
  const { data } = await school.hears('startProc?service=srv_oa_repair_srv_repair_apply')
  expect(data).toMatchObject({ img_url: expect.stringMatching(/^F\d+$/) })
})

async function changePortrait(app: App) {
  await app.signIn('T1001')
  await app.tap('PersonPage')
  await app.tap('personDetail')
  await app.sees('t1001@campus.example')
  await app.tap('addImage')
  await app.page.getByRole('button', { name: '相册' }).click()
  await app.sees('修改成功')
}
