import { expect, test, type App } from './fixtures'

const editions = [
  {
    number: 'KESTU',
    tag: 'Pelmo',
    place: { location: '南门' },
    stored: { location: '南门' },
    coverage: '摄影',
  },
  {
    number: 'TAVRO',
    tag: 'Tavro',
    place: { location: '食堂大屏', type: '视频' },
    stored: { location: '2', type: '3' },
    coverage: '文字记者',
  },
  {
    number: 'DRESK',
    tag: 'Dresk',
    place: { location: '2号教学楼' },
    stored: { location: '2号教学楼' },
    coverage: '摄像',
  },
] as const

const applicant = { applicant_id: 'T1001', apply_dept_id: 'D01', applicant_phone: '13800000001' }
const time = '2031-05-01 08:30:00'

async function apply(app: App, entry: string, fill: () => Promise<void>) {
  await app.open(entry)
  await app.tap('add')
  await fill()
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  await app.page.evaluate(() => window.steering.closeAll())
}

for (const { number, tag, place, stored, coverage } of editions) {
  test.describe(`at ${tag}`, () => {
    test.use({ schoolNumber: number, timezoneId: 'Asia/Shanghai' })

    test('a visit and an LED text are approved, and a request for news coverage is rejected', async ({
      app,
      page,
      school,
    }) => {
      test.slow()
      await page.clock.setSystemTime(`${time.replace(' ', 'T')}+08:00`) // the date pickers start at this time
      const started = async (service: string) => (await school.hears(`startProc?service=${service}`)).data

      await app.signIn('T1001')
      await apply(app, '公务接待', async () => {
        await app.fill({
          apply_name: '访问团',
          rcpt_dept_id: '教务处',
          recepter: '刘芳',
          recepter_phone: '8001',
          tea: '是',
        })
      })
      expect(await started('srv_oa_reception_ofc_rcpt_apply')).toEqual({
        ...(tag !== 'Dresk' && { apply_user: 'T1001' }),
        ...{
          apply_name: '访问团',
          rcpt_dept_id: 'D03',
          recepter: 'T1003',
          recepter_phone: '8001',
          tea: '是',
        },
      })

      const texts = {
        play_content: `校庆<br><img src=x onerror="throw 1"><b>${'欢迎校友回家'.repeat(12)}</b>`,
        play_requirements: '校庆当天滚动',
      }
      await apply(app, 'LED宣传申请', async () => {
        await app.fill({ applicant_phone: '13800000001', ...place, ...texts })
        await app.pickTime('begin_time', 'end_time')
      })
      const onTheDay = expect.stringMatching(/^2031-05-01 08:3\d:00$/)
      const times = { begin_time: onTheDay, end_time: onTheDay }
      expect(await started('srv_oa_publicity_led_apply')).toEqual({
        ...applicant,
        ...stored,
        ...times,
        ...texts,
      })

      const event = {
        photography_type: coverage,
        active_address: '礼堂',
        activity_subject: '毕业典礼',
        attend_activities: '校长',
      }
      await apply(app, '宣传摄影申请', async () => {
        await app.fill({ applicant_phone: '13800000001', ...event })
        await app.tap('apply')
        await app.sees('请检查输入！')
        await expect(page.locator('form [role=alert]')).toHaveCount(0) // the missing times show no error of their own
        await app.pickTime('begin_time', 'end_time')
      })
      expect(await started('srv_oa_publicity_newsgather_apply')).toEqual({
        ...applicant,
        ...event,
        ...times,
      })
      await app.signOut()

      await app.signIn('T1002')
      await app.open('我的待办')
      for (const [subject, proc_result] of [
        ['访问团', '通过'],
        ['校庆', '通过'],
        ['毕业典礼', '不通过'],
      ] as const) {
        await app.cards(subject).click()
        await app.tap('approveLink')
        await app.fill({ proc_result })
        await app.tap('publicCall')
        await app.hasLeft('ApprovalPage')
        await app.tap('back')
        await app.isOn('workManageList')
      }
      await app.signOut()

      await app.signIn('T1001')
      for (const [entry, subject, ...shown] of [
        ['公务接待', '访问团', '领导审批', '接待部门:教务处'],
        ['宣传摄影申请', '毕业典礼', '拒绝', '申请人:王老师'],
        ['LED宣传申请', '校庆', '领导审批', place.location],
      ] as const) {
        await page.evaluate(() => window.steering.closeAll())
        await app.open(entry)
        for (const text of shown) await expect(app.cards(subject)).toContainText(text)
      }
      expect((await app.cards('校庆').locator('.second span').boundingBox())!.height).toBeLessThan(24)
    })
  })
}
