import { createHash } from 'node:crypto'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Query, Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

const school = new School(schools[0])
beforeEach(() => school.reset())
vi.spyOn(console, 'log').mockImplementation(() => {}) // silences the logged SMS

function ask(method: string, serviceName: string, query: Query, who = 'T1001'): Row {
  try {
    return askerAt(school)(who, method, { serviceName, ...query })
  } catch (error) {
    return { refused: (error as Error).message }
  }
}

const accountOf = (who: string) =>
  ask('selectOne', 'srv_pay_qrcode_account_mgmt_select', { condition: where({ manager_uid: who }) }, who)

/** Binds a phone for 王老师, and returns a function that pays with it. */
function phone() {
  const account = accountOf('T1001')
  school.sendCode('13800000001')
  const verify_code = school.messages.at(-1)!.code
  const bound = ask('add', 'srv_sys_bind_terminal', {
    data: [{ phone_no: '13800000001', device_key: 'd1', verify_code }],
  })
  const { secrete_key } = bound.data as Row
  const condition = where({ terminal_no: 'd1', account_code: account.signature })
  const keys = ask('update', 'srv_pay_qrcode_trade_key', { condition }).data as Row[]

  return (
    order_id: number | string,
    { pass = '123456', key = keys.shift(), secret = secrete_key, who = 'T1001' } = {},
  ) => {
    const row: Row = {
      app_id: '020',
      pay_signature: account.signature,
      pay_password: pass,
      pay_account_device_key: 'd1',
      pay_account_pay_key: key!.key_no,
      order_id,
      is_parent: '否',
    }
    const text = Object.entries(row).map(([name, value]) => `${name}=${value}`)
    const digest = createHash('md5').update([...text, `key=${secret}`].join('&'))
    const sign = digest.digest('hex').toUpperCase()
    const answer = ask('add', 'srv_pay_qrcode_trade_record_order', { data: [{ ...row, sign }] }, who)
    return { key, said: answer.refused ?? answer.resultCode }
  }
}

test('money moves once, and only for a signed payment with a fresh key and the right password', () => {
  const pay = phone()
  expect(pay(1, { secret: 'guessed' }).said).toBe('签名验证失败')
  expect(pay(1, { who: 'S2001' }).said).toBe('支付账户与登录用户不符')
  const wrong = pay(1, { pass: '000000' })
  expect(wrong.said).toBe(10)
  expect(accountOf('T1001').balance).toBe('520.80')

  expect(pay(1, { key: wrong.key }).said).toBe('SUCCESS')
  expect(pay(1, { key: wrong.key }).said).toBe('SUCCESS') // the same request again, as browsers send it by themselves
  expect(pay(2, { key: wrong.key }).said).toBe('支付密钥无效,请重新支付')
  expect(pay(1).said).toBe('订单已支付或已关闭')
  expect([accountOf('T1001').balance, accountOf('M3001').balance]).toEqual(['483.90', '3297.30'])
})

test('a phone can still pay after the demo school was restarted', () => {
  const pay = phone()
  school.reset() // as after a restart, the school no longer knows the phone and its keys
  expect(pay(1).said).toBe('SUCCESS')
  expect(pay(2, { key: { key_no: '' } }).said).toBe('支付密钥无效,请重新支付')
})

test('a payment for a canteen order does not pay the shop order with the same id', () => {
  const [meal] = school.store.rows('srv_rear_order_info_basic')
  const goods = school.store.rows('srv_rear_mall_order_basic').find(({ id }) => id === meal!.id)
  expect(phone()('C20240001').said).toBe('SUCCESS')
  expect([meal!.order_status, goods!.order_status]).toEqual(['待制作', '待付款'])
})

test('each merchant of an order gets their share, and an order beyond the stock is refused', () => {
  const below = (serviceName: string, add_col: string, data: Row[]) => [
    { serviceName, interfaceName: 'add', depend_keys: [{ depend_key: 'order_code', add_col }], data },
  ]
  const worth = (yuan: number) => {
    const amount = yuan.toFixed(2)
    return { total_amount: amount, order_amount: amount, order_status: '待付款' }
  }
  const part = (merchant_code: string, price: number, goods_code: string, number: number) => ({
    merchant_code,
    ...worth(price * number),
    child_data_list: below('srv_rear_mall_order_details', 'order_code', [{ goods_code, number }]),
  })
  const order = (umbrellas: number) => {
    const parts = [part('M3001', 29.9, 'G0006', umbrellas), part('M3102', 8.8, 'G0010', 1)]
    const child_data_list = below('srv_rear_mall_order_basic', 'parent_order_code', parts)
    const data = [{ is_parent: '是', ...worth(29.9 * umbrellas + 8.8), child_data_list }]
    return ask('commonAdd', 'srv_rear_mall_order_basic', { data })
  }
  expect(order(3).refused).toBe('晴雨两用折叠伞库存不足')
  expect(phone()((order(2).ids as { id: number }[])[0]!.id).said).toBe('SUCCESS')
  const balances = ['T1001', 'M3001', 'T1002'].map((who) => accountOf(who).balance)
  expect(balances).toEqual(['452.20', '3320.20', '96.80'])
})

test('after five wrong passwords, a payment with the right one is refused too', () => {
  const pay = phone()
  const guesses = Array.from({ length: 5 }, (_, digit) => pay(1, { pass: `11111${digit}` }).said)
  expect(guesses).toEqual([10, 10, 10, 10, 10])
  expect(pay(1).said).toBe('支付密码错误次数过多,请通过忘记密码重新设置')
})

test('a user cannot read the balance of another account', () => {
  const found = ask('selectOne', 'srv_pay_qrcode_account_mgmt_select', { condition: where({ uid: 'S2001' }) })
  expect(found).toMatchObject({ account_name: '张三', account_state: '正常' })
  expect(found).not.toHaveProperty('balance')
})

test('an order can be closed only by its buyer, and only before it is paid', () => {
  const close = (id: number) =>
    ask('commonUpdate', 'srv_rear_mall_order_basic', {
      condition: where({ id }),
      data: [{ order_status: '关闭' }],
    })
  expect(close(2).refused).toBe('只能操作自己的订单')
  phone()(1)
  expect(close(1).refused).toBe('订单已支付，不能取消')
})
