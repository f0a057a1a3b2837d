import { describe, expect, it, vi } from 'vitest'
import { eq } from '../../backend/records'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import type { AnswerTable } from '../../testing/fakeNetwork'
import { soundAccount } from '../../testing/fakeTill'
import { LifePay } from './LifePay'
import { MeterPage } from './MeterPage'
import { MeterPanel } from './MeterPanel'

const student = { uid: '7', user_number: 'S1', user_type: 2, card_no: '81' }
const hotMeter = { srv_rear_hep_hotmeter_balance_app_select: rows({ meter_no: 'H1' }) }
const own = rows({ water_switch_status: '开', uid: 7 })
const switched = (resultMessage: string) => ({ state: 'SUCCESS', resultMessage })

async function hotPanel(answer: AnswerTable) {
  const fake = fakeApp({ user: student, answer: { ...hotMeter, ...answer } })
  const panel = await fake.open(MeterPanel, { name: '热水表' })
  return { ...fake, valve: panel.valve! }
}

describe('the valve', () => {
  it.each([
    [{ water_switch_status: '开', uid: 7 }, [], false],
    [{ water_switch_status: '开', uid: 8 }, [], true],
    [{ water_switch_status: '开' }, [], true],
    [{ water_switch_status: '关', uid: 7 }, [], true],
    [{ water_switch_status: '未知' }, [{ 阀门状态: '开', 用户号: '7' }], false],
    [{ water_switch_status: '未知' }, [{ 阀门状态: '开', 用户号: '8' }], true],
    [{ water_switch_status: '未知' }, [{ 阀门状态: '关闭', 用户号: '7' }], true],
    // An unknown state counts as closed, so that a tap can open the valve.
    [{ water_switch_status: '未知' }, [], true],
    [{ water_switch_status: '未知' }, undefined, true],
    [{ water_switch_status: '故障' }, [], true],
    [undefined, [], true],
  ])('with the setting %j and the report %j is closed: %s', async (setting, status, isClosed) => {
    const { valve } = await hotPanel({
      srv_rear_hep_meter_cfg_select: rows(...(setting ? [setting] : [])),
      srv_meter_real_time_select: status && rows(...status),
    })
    expect(valve.closed).toMatchObject({ value: isClosed, hasFailed: false })
  })

  it('is not switched while its state is unknown, and a retry reads the state', async () => {
    const answers = [undefined, rows({ water_switch_status: '开', uid: 8 })]
    const { valve, asked } = await hotPanel({ srv_rear_hep_meter_cfg_select: () => answers.shift() })
    expect(valve.closed).toMatchObject({ isKnown: false, status: 'catch' })
    await valve.switchchange()
    expect(asked.map(({ serviceName }) => serviceName)).not.toContain('srv_meter_valve_control')
    await valve.closed.retry()
    expect(valve.closed.value).toBe(true)
  })

  it('gets the same target state on a second tap, and ignores a read from before the switch', async () => {
    const answers = [own, hold]
    const { valve, held, toasts } = await hotPanel({
      srv_rear_hep_meter_cfg_select: () => answers.shift(),
      srv_meter_valve_control: hold,
    })
    void valve.closed.refresh()
    await settled()
    void valve.switchchange()
    void valve.switchchange()
    await settled()
    const [read, ...commands] = held
    for (const { query, release } of commands) {
      expect(query.condition).toEqual([eq('meter_no', 'H1'), eq('state', '关')])
      await release(switched('关闸成功'))
    }
    await read!.release(own)
    expect(toasts).toEqual(['关闸成功', '当前水表已经是关闭状态!'])
    expect(valve.closed.value).toBe(true)
  })

  it.each([refusal('关闸成功'), switched('已受理'), undefined])(
    'does not change after the response %j',
    async (answer) => {
      const { valve } = await hotPanel({
        srv_rear_hep_meter_cfg_select: own,
        srv_meter_valve_control: answer,
      })
      await valve.switchchange()
      expect(valve.closed.value).toBe(false)
    },
  )
})

describe('the overview', () => {
  it('reads no water meters for staff, and refuses a top-up without a meter', async () => {
    const { open, asked, seen } = fakeApp()
    const page = await open(MeterPage)
    await page.JumpPage2('电表')
    await page.JumpPage('电表')
    expect(asked.map(({ serviceName }) => serviceName)).toEqual([
      'srv_rear_hep_electricmeter_balance_app_staff_select',
    ])
    expect(seen).toEqual(['没有查到您的电表信息,暂时无法充值!', ['electornicMeterManagementStaffList', {}]])
  })

  it('waits for the meter before a top-up, and reports a missing response, not a missing meter', async () => {
    const { open, held, seen } = fakeApp({ answer: () => hold })
    const page = await open(MeterPage)
    for (const answer of [undefined, rows({ meter_no: 'E1' })]) {
      void page.JumpPage2('电表')
      await settled()
      await held.at(-1)!.release(answer)
    }
    expect(seen.slice(1)).toEqual([
      '没有收到答复，请稍候再试',
      ['LifePay', { meterNo: 'E1', name: '电表', list: { meter_no: 'E1' } }],
    ])
  })

  it('allows a top-up after the card was bound again on the control panel', async () => {
    let bind_status = '失败'
    const { open, seen } = fakeApp({
      user: student,
      answer: {
        srv_rear_hep_hotmeter_balance_app_select: () => rows({ meter_no: 'H1', bind_status }),
        srv_hotmeter_bind: () => switched((bind_status = '成功')),
      },
    })
    const page = await open(MeterPage)
    const panel = await open(MeterPanel, { name: '热水表' })
    await panel.rebindHot()
    expect(panel.meter.value).toMatchObject({ bind_status: '成功' })
    await panel.close()
    await settled()
    await page.JumpPage2('热水表')
    expect(seen.at(-1)).toMatchObject(['LifePay', { meterNo: 'H1' }])
  })

  it('shows the valve as open even if it opened only after its control panel was closed', async () => {
    let water_switch_status = '关'
    const { open, held } = fakeApp({
      user: student,
      answer: {
        ...hotMeter,
        srv_rear_hep_meter_cfg_select: () => rows({ water_switch_status, uid: 7 }),
        srv_meter_valve_control: hold,
      },
    })
    const page = await open(MeterPage)
    const panel = await open(MeterPanel, { name: '热水表' })
    void panel.valve!.switchchange()
    await panel.close()
    await settled()
    water_switch_status = '开'
    await held[0]!.release(switched('开闸成功'))
    expect(page.valve.closed.value).toBe(false)
  })
})

describe('a top-up', () => {
  const meter = { meterNo: 'E1', name: '电表', list: {} }

  it('stays open and reports an error if the wallet gets no response', async () => {
    const accounts = [soundAccount]
    const { open, seen } = fakeApp({ answer: () => accounts.shift() })
    const screen = await open(LifePay, meter)
    screen.handbtn(20)
    await screen.subPay()
    expect([seen, screen.monery]).toEqual([['服务器连接异常,请稍候在试!'], 20])
  })

  it.each([
    [{ ...meter, meterNo: 'null' }, soundAccount, '表编号为空,不能充值,请联系管理员!'],
    [{ ...meter, name: '气表' }, soundAccount, '参数异常,请重试!'],
    [meter, {}, '没有您的支付账户,请联系管理员!'],
    [meter, { account_state: '冻结' }, '您的账号异常,或者已经被冻结,请联系管理员!'],
  ])(
    'with the parameters %j and the account %j closes with the message "%s"',
    async (params, account, reason) => {
      const { open, seen } = fakeApp({ answer: () => account })
      await open(LifePay, params)
      expect(seen).toEqual([reason, 'closed'])
    },
  )

  it("needs an amount, and closes before the wallet's password screen opens", async () => {
    const { app, open, seen } = fakeApp({ answer: () => ({ ...soundAccount, pay_password: null }) })
    const reload = vi.fn()
    app.events.subscribe('paymoney_back', reload)
    const screen = await open(LifePay, meter)
    screen.handbtn(20)
    screen.handbtn(20)
    await screen.subPay()
    screen.handbtn(50)
    await screen.subPay()
    expect(seen.slice(0, 3)).toEqual(['请输入充值金额!', 'closed', ['ModifyPayPassPage', {}]])
    expect(reload).toHaveBeenCalledOnce()
  })
})
