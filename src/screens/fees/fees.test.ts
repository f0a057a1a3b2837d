import { fenOf } from '../../backend/money'
import { afterEach, describe, expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { walletOf } from '../../campus/wallet/service'
import { noAnswerToRead } from '../../backend/writes'
import { fakeApp, hold, refusal, rows, settled, type Setup } from '../../testing/fakeApp'
import { markOf } from '../../backend/attempts'
import type { AnswerTable } from '../../testing/fakeNetwork'
import { PayCostList } from './PayCostList'
import { PayCostPage } from './PayCostPage'
import { WxDetail } from './WxDetail'

afterEach(() => void vi.useRealTimers())

describe('the fee list', () => {
  it('passes its sums on to the fee detail, including an item whose untick was refused', async () => {
    vi.useFakeTimers()
    const optional = { is_optional: '可选' }
    const { open, asked, seen } = fakeApp({
      answer: () =>
        rows(
          { charge_amount: '5800.00', pay_status1: '已缴' },
          { charge_amount: 1200, is_optional: null },
          { ...optional, charge_amount: '420.5', is_select: '是', whether_cancel: '否' },
          { ...optional, charge_amount: 60 },
          { ...optional, charge_amount: 999, is_select: '是', fin_type: '其他' },
        ),
    })
    const screen = await open(PayCostList, { isOpt: 2 })
    const [books, checkup] = screen.charges.value!.optional
    screen.isCheckChange(checkup!, true)
    screen.isCheckChange(books!, false)
    await screen.subnext()
    expect(seen).toEqual([
      '当前选项不建议取消！',
      ['PayCostPage', { bijiao_amount: 7000, checkAmount: 480.5, isOpt: 2 }],
    ])
    expect(books!.checked).toBe(false)
    vi.advanceTimersByTime(200)
    expect([books!.checked, screen.checkAmount]).toEqual([true, 480.5])
    expect(asked).toMatchObject([
      { condition: [{ value: '7' }, { value: 6 }], page: { pageNo: 1, rownumber: 50 } },
    ])
  })

  it.each([
    [undefined, ['查询学生必选缴费异常'], 'catch'],
    [refusal('无权限'), ['无权限'], 'catch'],
    [rows(), ['没有查询到应缴数据!', ['PayCostPage', { bijiao_amount: 0, checkAmount: 0 }]], 'list'],
  ])('opens the fee detail only if the charges are known: response %o', async (answer, expected, status) => {
    const { open, seen } = fakeApp({ answer: () => answer })
    const screen = await open(PayCostList)
    expect(screen.charges.status).toBe(status)
    await screen.subnext()
    expect(seen).toEqual(expected)
  })
})

describe('the fee detail', () => {
  const offers = rows(
    { id: 1, toll_amount: '0.1', is_select: '是' },
    { id: 2, toll_amount: 0.2, whether_cancel: '否' },
  )
  const school = {
    srv_fin_set_major_charge_optional_select: offers,
    srv_fin_pay_exception_select: rows(),
    srv_fin_student_pay_statics_select: rows({ to_pay_amount: '979.90' }),
    srv_fin_new_actual_charge_amount_select: rows(),
  }
  const sums = { isOpt: 0, bijiao_amount: 1000, checkAmount: 0.1 + 0.2 }

  it('pays for a ticked item, even right after its untick was refused', async () => {
    const { open, opened } = fakeApp({ answer: school })
    const screen = await open(PayCostPage, sums)
    expect([screen.charge_amount_all, screen.to_pay_amount2]).toEqual([1000.4, 980])
    for (const checked of [true, false, true, false])
      screen.isCheckChange(screen.stuchageKexuanList[1]!, checked)
    await screen.pushAlipay()
    expect(screen.charge_amount_all).toBe(1000.6)
    expect(opened).toEqual([
      ['WxDetail', { charge_amount_all: '980.20', optionids: '1-2', to_pay_amount: '979.90' }],
    ])
  })

  it.each([0, undefined])('opens no payment if the warning is answered with %s', async (button) => {
    const { open, opened } = fakeApp({ answer: school, replies: { alert: [button] } })
    await (await open(PayCostPage, sums)).pushAlipay()
    expect(opened).toEqual([])
  })

  it("shows no amount until the student's major is known, because majors have their own items", async () => {
    const students = [undefined, rows({ major_id: 7 })]
    const { open } = fakeApp({
      user: { uid: '1', user_number: 'S1', user_type: '2' },
      answer: {
        ...school,
        srv_fin_set_major_charge_optional_select: rows({ major_id: 7, toll_amount: 150, is_select: '是' }),
        srv_stu_student_info_basic_one_select: () => students.shift(),
      },
    })
    const screen = await open(PayCostPage, sums)
    expect([screen.to_pay_amount2, screen.items.status]).toEqual([undefined, 'catch'])
    await screen.items.retry()
    expect(screen.to_pay_amount2).toBe(1129.9)
  })

  it('shows no amount before the statistics, and ignores a read superseded by a pull to refresh', async () => {
    const { open, held, asked, toasts } = fakeApp({
      answer: { ...school, srv_fin_student_pay_statics_select: hold },
    })
    const screen = await open(PayCostPage, sums)
    void screen.refreshLoaderIndex()
    await settled()
    await held[0]!.release(rows({ to_pay_amount: 5000 }))
    expect(screen.statistics.status).toBe('loading')
    screen.isCheckChange(screen.stuchageKexuanList[1]!, true)
    await screen.pushAlipay()
    expect([screen.to_pay_amount2, toasts]).toEqual([undefined, ['支付金额异常,无法提交！']])
    await held[1]!.release(rows({ to_pay_amount: 100 }))
    expect([screen.to_pay_amount2, asked.length]).toEqual([100.3, 7])
  })

  it('shows no toast if there are no loans and no payments yet', async () => {
    const none = { ...rows(), resultMessage: '没有查询到数据' }
    const { open, toasts } = fakeApp({
      answer: {
        ...school,
        srv_fin_pay_exception_select: none,
        srv_fin_new_actual_charge_amount_select: none,
      },
    })
    await open(PayCostPage, sums)
    expect(toasts).toEqual([])
  })

  it('reloads when the user returns from the payment, and keeps the ticks', async () => {
    const amounts = ['979.90', '0.00']
    const { open, opened } = fakeApp({
      answer: {
        ...school,
        srv_fin_student_pay_statics_select: () => rows({ to_pay_amount: amounts.shift() }),
      },
    })
    const screen = await open(PayCostPage, sums)
    screen.isCheckChange(screen.stuchageKexuanList[1]!, true)
    await screen.pushAlipay()
    screen.ionViewWillEnter()
    await settled()
    expect(opened).toHaveLength(1)
    expect([screen.stuchageKexuanList.map(({ checked }) => checked), screen.to_pay_amount2]).toEqual([
      [true, true],
      '0.30',
    ])
  })

  it.each([
    ['未缴清', []],
    ['已缴清', ['hub']], // paid by a parent, or by a payment whose response got lost
  ])('when closed with the status "%s", notifies these screens: %j', async (payment_status, told) => {
    const { app, open, seen } = fakeApp({ answer: () => rows({ payment_status }) })
    app.events.subscribe('to_update_welcome_step', () => seen.push('hub'))
    await (await open(PayCostPage, sums)).close()
    expect(seen).toEqual(['closed', ...told])
  })

  it('keeps an item unticked, even if the first read after a payment fails', async () => {
    const answers = [offers, undefined, offers]
    const { open } = fakeApp({
      answer: { ...school, srv_fin_set_major_charge_optional_select: () => answers.shift() },
    })
    const screen = await open(PayCostPage, sums)
    screen.isCheckChange(screen.stuchageKexuanList[0]!, false)
    await screen.pushAlipay()
    screen.ionViewWillEnter()
    await settled()
    expect(screen.items.status).toBe('catch')
    await screen.items.retry()
    expect([screen.stuchageKexuanList[0]!.checked, screen.to_pay_amount2]).toEqual([false, '979.90'])
  })

  it('reports every failed read, continues with the next, and allows no payment without statistics', async () => {
    const { open, toasts } = fakeApp({ answer: {} })
    const screen = await open(PayCostPage, sums)
    expect(toasts).toEqual([
      '查询学生可选缴费异常',
      '查询绿色通道信息异常',
      '查询缴费情况信息异常',
      '查询缴费记录异常',
    ])
    expect([screen.to_pay_amount2, screen.canPay, screen.statistics.status]).toEqual([
      undefined,
      false,
      'catch',
    ])
  })

  it.each([
    [0, '未缴清', true],
    [0, '缴清结余', false],
    [1, '未缴清', false],
    [undefined, '未缴清', false],
  ])('with isOpt %s and the status %s, offers a payment: %s', async (isOpt, payment_status, canPay) => {
    const { open } = fakeApp({ answer: () => rows({ payment_status }) })
    expect((await open(PayCostPage, { isOpt })).canPay).toBe(canPay)
  })
})

describe('the payment', () => {
  const config = 'srv_fin_net_pay_account_select'
  const notice = 'srv_Wechat_Actual_charge_service'
  const statistics = 'srv_fin_student_pay_statics_select'
  const school: AnswerTable = {
    [statistics]: rows({ to_pay_amount: 900 }),
    [config]: { pay_arg: 'PAY_APPID#wx1;PAY_KEY#SECRET' },
    unifiedorder: { return_code: 'SUCCESS', result_code: 'SUCCESS', prepay_id: 'p', sign: 's' },
    [notice]: { resultCode: 'SUCCESS' },
    orderquery: { messages: 'SUCCESS' },
  }

  async function paying(params: Row, changes: AnswerTable = {}, replies?: Setup['replies'], noted?: Row) {
    const sendPaymentRequest = vi.fn(async (): Promise<'unknown' | void> => {})
    const { actual_money } = params
    const mark = markOf(fenOf(actual_money))
    const attempts = noted && [{ what: 'tuition 6', mark, at: Date.now(), note: noted }]
    const fake = fakeApp({
      stored: { write_attempts: JSON.stringify(attempts ?? []) },
      answer: { ...school, ...changes },
      replies,
      device: { wechat: { sendPaymentRequest } },
    })
    fake.app.events.subscribe('to_update_charge_amount_detail', () => fake.seen.push('published'))
    const orders = () =>
      fake.sent
        .map(({ address }) => new URL(address).searchParams)
        .filter((values) => values.has('total_fee'))
    return { ...fake, orders, sendPaymentRequest, screen: await fake.open(WxDetail, params) }
  }

  it.each([
    ['19.99', '', '1999', 'null'],
    [0.07, '3-4', '7', '3-4'],
    [10000, undefined, '1000000', 'null'],
  ])('places one order of %s yuan after two taps', async (charge_amount_all, given, fen, optionids) => {
    const { screen, orders, written, seen, sent, kept } = await paying({
      charge_amount_all,
      optionids: given,
    })
    await Promise.all([screen.subWxPay(), screen.subWxPay()])
    expect(orders().map(Object.fromEntries)).toMatchObject([{ total_fee: fen, type: 'tuition', optionids }])
    expect(written(notice)).toMatchObject([{ charge_amount: fen, optionids, recharge_no: 'T1' }])
    expect(sent.at(-1)!.address).toContain(`orderquery?order_no=${orders()[0]!.get('out_trade_no')}`)
    expect(seen).toEqual(['缴费成功!', 'closed', 'published'])
    expect(JSON.stringify([sent, kept])).not.toContain('SECRET')
  })

  it('continues if the response to the order has a return_code but no result_code', async () => {
    const unifiedorder = { return_code: 'SUCCESS', result_code: null, prepay_id: 'p', sign: 's' }
    const { screen, seen } = await paying({ charge_amount_all: 5 }, { unifiedorder })
    await screen.subWxPay()
    expect(seen[0]).toBe('缴费成功!')
  })

  it('asks at every tap whether to pay in batches, until the user agrees', async () => {
    const replies = { alert: [undefined, 0, 1] }
    const { screen, orders } = await paying({ charge_amount_all: '10000.01' }, { unifiedorder: {} }, replies)
    for (let tap = 0; tap < 4; tap++) await screen.subWxPay()
    expect(orders().map((order) => order.get('total_fee'))).toEqual(['1000001', '1000000', '1000000'])
  })

  it.each<[AnswerTable, string, number]>([
    [{ [statistics]: undefined }, noAnswerToRead, 1],
    [{ [statistics]: refusal('系统繁忙') }, '系统繁忙', 1],
    [{ [config]: undefined }, noAnswerToRead, 2],
    [{ [config]: refusal('无权限') }, '无权限', 2],
    [{ [config]: { pay_arg: 'PAY_APPID#wx1' } }, '缴费下单失败!', 2],
    [{ unifiedorder: undefined }, noAnswerToRead, 3],
    [{ unifiedorder: { return_code: 'FAIL', return_msg: '签名错误' } }, '签名错误', 3],
    [{ unifiedorder: { return_code: 'SUCCESS', return_msg: 'OK', result_code: 'FAIL' } }, '缴费下单失败!', 3],
    [{ [notice]: undefined }, noAnswerToRead, 4],
    [{ orderquery: { messages: '订单未支付' } }, '订单未支付，请先查看是否已经缴费', 5],
    [{ orderquery: {} }, '没有收到答复，请先查看是否已经缴费', 5],
    [{ orderquery: undefined }, '没有收到答复，请先查看是否已经缴费', 5],
  ])('stays open after %o and says %s', async (changes, toast, requests) => {
    const { screen, seen, sent, sendPaymentRequest } = await paying({ charge_amount_all: 5 }, changes)
    await screen.subWxPay()
    expect([seen, sent.length]).toEqual([[toast], requests])
    expect(sendPaymentRequest).toHaveBeenCalledTimes(requests === 5 ? 1 : 0)
  })

  it.each([
    ['unifiedorder', noAnswerToRead],
    [notice, noAnswerToRead],
    ['orderquery', '没有收到答复，请先查看是否已经缴费'],
  ])('gives up if %s does not respond, so that other payments can begin', async (request, toast) => {
    const { app, screen, seen } = await paying({ charge_amount_all: 5 }, { [request]: hold })
    vi.useFakeTimers()
    void screen.subWxPay()
    await settled()
    await vi.advanceTimersByTimeAsync(30_000)
    expect(seen).toEqual([toast])
    expect(await walletOf(app).alone(async () => 'begun')).toBe('begun')
  })

  it.each([statistics, config, 'unifiedorder', notice])(
    'does not block another payment if the user has left while %s is slow',
    async (request) => {
      const { app, screen, seen, held } = await paying({ charge_amount_all: 5 }, { [request]: hold })
      void screen.subWxPay()
      await settled()
      await screen.close()
      await settled()
      expect(await walletOf(app).alone(async () => 'begun')).toBe('begun')
      await held[0]!.release(undefined)
      expect(seen).toEqual(['closed', 'read again'])
    },
  )

  it('does not block another payment if the user has left during the search for the last one', async () => {
    const answers: AnswerTable = { [statistics]: hold, orderquery: hold }
    const { app, screen, held } = await paying({ charge_amount_all: 5 }, answers, {}, { order_no: 'lost' })
    void screen.subWxPay()
    await settled()
    await screen.close()
    await held[0]!.release({ messages: '订单未支付' })
    expect(await walletOf(app).alone(async () => 'begun')).toBe('begun')
  })

  it.each(['unifiedorder', notice])(
    'uses the same order number again if %s got no response, even on a new screen',
    async (request) => {
      const answers = [undefined, school[request]]
      const { screen, open, orders } = await paying(
        { charge_amount_all: 5 },
        { [request]: () => answers.shift() as Row | undefined },
      )
      vi.useFakeTimers({ toFake: ['Date'] })
      await screen.subWxPay()
      vi.setSystemTime(Date.now() + 60_000)
      await (await open(WxDetail, { charge_amount_all: 5 })).subWxPay()
      const [first, repeat] = orders().map((order) => order.get('out_trade_no'))
      expect(repeat).toBe(first)

      vi.setSystemTime(Date.now() + 60_000)
      await (await open(WxDetail, { charge_amount_all: 5 })).subWxPay()
      expect(orders()[2]!.get('out_trade_no')).not.toBe(first)
    },
  )

  it('retries with the same order number, even if the response to an abandoned payment arrives first', async () => {
    const { screen, open, orders, held } = await paying({ charge_amount_all: 5 }, { unifiedorder: hold })
    void screen.subWxPay()
    await settled()
    await screen.close()
    const second = await open(WxDetail, { charge_amount_all: 5 })
    const repeat = second.subWxPay()
    await settled()
    await held[0]!.release(school.unifiedorder as Row)
    await held[1]!.release(undefined)
    await repeat
    void second.subWxPay()
    await settled()
    const [first, ...repeats] = orders().map((order) => order.get('out_trade_no'))
    expect(repeats).toEqual([first, first])
  })

  it('sends nothing for 0.00', async () => {
    const { screen, seen, sent } = await paying({ charge_amount_all: '0.00' })
    await screen.subWxPay()
    expect([seen, sent]).toEqual([['缴费金额异常!'], []])
  })

  it('does not ask for the result of a cancelled payment, and can retry with the known account', async () => {
    const configs = [{ pay_arg: 'PAY_APPID#wx1;PAY_KEY#SECRET' }]
    const { screen, seen, sendPaymentRequest } = await paying(
      { charge_amount_all: 5 },
      { [config]: () => configs.pop() },
    )
    sendPaymentRequest.mockRejectedValueOnce(new Error('用户取消支付'))
    await screen.subWxPay()
    await screen.subWxPay()
    expect(seen).toEqual(['缴费失败!', '缴费成功!', 'closed', 'published'])
    expect(sendPaymentRequest).toHaveBeenLastCalledWith(
      expect.objectContaining({ appId: 'wx1', payKey: 'SECRET' }),
    )
  })

  it.each([
    ['SUCCESS', '缴费成功!'],
    ['订单未支付', '订单未支付，请先查看是否已经缴费'],
  ])('asks the school for the result if WeChat returns none: %s', async (messages, told) => {
    const { screen, seen, sendPaymentRequest } = await paying(
      { charge_amount_all: 5 },
      { orderquery: { messages } },
    )
    sendPaymentRequest.mockResolvedValueOnce('unknown')
    await screen.subWxPay()
    expect(seen[0]).toBe(told)
  })

  const first = { order_no: 'W1' }
  it.each<[string, Row | undefined, string, boolean]>([
    ['the school has received it', { messages: 'SUCCESS' }, '的提交已经成功，没有重复提交', true],
    ['the school may not know of it yet', { messages: '订单未支付' }, '仍要再次提交吗', false],
    ['there is no response', undefined, '没有收到答复，请稍候再试', false],
  ])('is not repeated before the result of the first one is known: %s', async (_, answer, told, isOver) => {
    const answers = [answer, school.orderquery as Row]
    const changes = { orderquery: () => answers.shift() }
    const { screen, seen, sent, orders } = await paying(
      { charge_amount_all: 5 },
      changes,
      { alert: [0] },
      first,
    )
    await screen.subWxPay()
    expect(seen[0]).toContain(told)
    expect(seen.includes('closed')).toBe(isOver)
    expect(sent[0]!.address).toContain('orderquery?order_no=W1')
    expect(orders()).toHaveLength(0)
  })

  const paidFive = { [statistics]: rows({ actual_money: '5.00' }) }
  it('is made for another fee of the same amount if the school has booked the last payment', async () => {
    const { open, seen, orders } = await paying(
      { charge_amount_all: 5, actual_money: 0 },
      paidFive,
      {},
      first,
    )
    await (await open(WxDetail, { charge_amount_all: 5, actual_money: 5 })).subWxPay()
    expect([seen[0], orders().length]).toEqual(['缴费成功!', 1])
  })

  it('is not repeated with fewer items while the school has not booked the last payment', async () => {
    const { open, seen, orders } = await paying(
      { charge_amount_all: 1100, optionids: '1', actual_money: 0 },
      {},
      {},
      first,
    )
    await (await open(WxDetail, { charge_amount_all: 1000, actual_money: 0 })).subWxPay()
    expect([seen.join(), orders()]).toEqual([expect.stringContaining('没有重复提交'), []])
  })

  it('is not repeated in batches after the full amount was paid', async () => {
    const { screen, seen, orders } = await paying({ charge_amount_all: 13000 }, {}, { alert: [1, 0] }, first)
    await screen.subWxPay()
    expect([seen.join(), orders()]).toEqual([expect.stringContaining('没有重复提交'), []])
  })

  it('is made for the next instalment with a new order, even if the app was closed meanwhile', async () => {
    const { app, open, seen, orders } = await paying(
      { charge_amount_all: 5, actual_money: 0 },
      paidFive,
      {},
      first,
    )
    await app.notebook.put({ what: 'order of tuition 6', note: { ...first, fen: 300, optionids: 'null' } })
    await (await open(WxDetail, { charge_amount_all: 3, actual_money: 5 })).subWxPay()
    expect([seen[0], orders().length]).toEqual(['缴费成功!', 1])
    expect(orders()[0]!.get('out_trade_no')).not.toBe('W1')
  })

  it.each<[string, Row]>([
    ['all of it', { to_pay_amount: 0, actual_money: 900 }],
    ['an optional item', { to_pay_amount: 900, actual_money: 100 }],
  ])('is not made once a parent has paid %s on another phone', async (_, now) => {
    const { screen, seen, orders } = await paying(
      { charge_amount_all: 1000, to_pay_amount: '900.00', actual_money: null },
      { [statistics]: rows(now) },
    )
    await screen.subWxPay()
    expect([seen, orders()]).toEqual([['金额有变化，请确认后再支付', 'closed', 'read again'], []])
  })

  it('closes every open payment screen once one of them has paid', async () => {
    const { open, screen, seen } = await paying({ charge_amount_all: 5 })
    await open(WxDetail, { charge_amount_all: 5 })
    await screen.subWxPay()
    expect(seen).toEqual(['缴费成功!', 'closed', 'published', 'closed'])
  })

  it('does not open WeChat after the user has left', async () => {
    const { screen, held, sendPaymentRequest } = await paying({ charge_amount_all: 5 }, { [notice]: hold })
    void screen.subWxPay()
    await settled()
    await screen.close()
    await held[0]!.release({ resultCode: 'SUCCESS' })
    expect(sendPaymentRequest).not.toHaveBeenCalled()
  })
})
