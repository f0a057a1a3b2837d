// Wallets: accounts, passwords, keys and bills.
import { day, menu, Refusal, valueOf, type Area, type Ask } from '../area'
import {
  accountOf,
  askPassword,
  book,
  booked,
  isRepeated,
  issueKeys,
  markPaid,
  numberOf,
  ownAccount,
  payShops,
  signingKeyOf,
  takeSigned,
  unpaidOrder,
  type Account,
} from '../bank'
import type { Row } from '../query'
import type { SchoolInfo } from '../schools'
import { holderOf, staff, students } from './accounts'

// 张三 has money, but no payment password yet. 林小雅 has no account at all.
const accounts: [user_number: string, balance: number, password: string, state?: string][] = [
  ['T1001', 520.8, '123456'],
  ['T1002', 88, '123456'],
  ['T1003', 300, '123456', '冻结'],
  ['M3001', 3260.4, '123456'],
  ['S2001', 200, ''],
  ['S2002', 45.5, '123456'],
]
for (const [number] of [...staff, ...students]) {
  if (number !== 'S2006' && !accounts.some(([holder]) => holder === number))
    accounts.push([number, 120, '123456'])
}

const bills: [trade_type: string, trade_amount: number, trade_details: string, trade_result?: string][] = [
  ['餐饮消费', 12.5, '一食堂 牛肉面'],
  ['餐饮消费', 8, '二食堂 早餐'],
  ['商城购物', 36.9, '校园超市 文具'],
  ['充值', 100, '微信充值'],
  ['充值', 50, '微信充值', '失败'],
  ['电费充值', 50, '1号楼301'],
  ['餐饮消费', 15, '一食堂 盖浇饭'],
  ['转账', 20, '向李四转账20元'],
  ['收款', 30, '李四向您付款30元'],
  ['餐饮消费', 9.5, '二食堂 小笼包'],
  ['一卡通充值', 50, '校园卡充值'],
  ['商城购物', 18, '水果店 苹果'],
  ['餐饮消费', 11, '一食堂 炒饭'],
]

export default ({ number }: SchoolInfo): Area => ({
  tables: {
    userMenuService: [menu('我的钱包', 'WalletIndexPage', 'wallet', { sys_name: 'REAR', app_seq: 11 })],

    bank_accounts: {
      hidden: true,
      rows: accounts.map(([user_number, balance, pay_password, account_state = '正常']) => ({
        user_number,
        signature: Buffer.from(`${number}/${user_number}`).toString('hex').toUpperCase(),
        account_state,
        balance,
        pay_password,
        wrong: 0,
      })),
    },
    bank_trades: {
      hidden: true,
      rows: ['T1001', 'S2001'].flatMap((user_number, index) =>
        bills
          .slice(index * 9)
          .map(([trade_type, trade_amount, trade_details, trade_result = '成功'], days) => ({
            user_number,
            trade_type,
            trade_amount,
            trade_details,
            trade_result,
            create_time: day(-1 - days, '12:10'),
          })),
      ),
    },
    bank_keys: { hidden: true, rows: [] },
    /** Sessions whose user may reset the payment password after an SMS check, with the expiry time. */
    bank_resets: { hidden: true, rows: [] },

    // Other users see only the holder of an account, not its balance.
    srv_pay_qrcode_account_mgmt: ({ school, user }) =>
      (school.store.rows('bank_accounts') as Account[]).map((account) => {
        const { user_number: uid, signature, account_state, balance, pay_password } = account
        const { real_name: account_name, photo_url: img_no } = school.account(uid)!
        const known = { uid, signature, account_state, account_name, img_no }
        if (uid !== user.user_number) return known
        const password = pay_password ? '***' : null
        return { ...known, manager_uid: uid, balance: balance.toFixed(2), pay_password: password }
      }),

    srv_pay_qrcode_trade_record_app: ({ school, user }) =>
      school.store.rows('bank_trades').filter((row) => row.user_number === user.user_number),
  },

  services: {
    srv_pay_qrcode_account_mgmt_paypassword: ({ query, school, user }) => {
      const said = (result: number, message: string) => ({ data: [{ result, message }] })
      const account = accountOf(school, 'user_number', user.user_number)
      if (!account || valueOf(query, 'manager_uid') !== user.user_number) return said(0, '支付账户不存在')
      if (account.pay_password && askPassword(account, valueOf(query, 'old_pay_password')))
        return said(0, '旧密码错误')
      setPassword(account, valueOf(query, 'new_pay_password'))
      return said(1, '支付密码设置成功')
    },

    srv_pay_qrcode_trade_key: ({ query, school, user }) => {
      const account = accountOf(school, 'signature', valueOf(query, 'account_code'))
      if (account?.user_number !== user.user_number) throw new Refusal('支付账户与登录用户不符')
      return { data: issueKeys(school, account!.signature, valueOf(query, 'terminal_no')) }
    },

    srv_sys_bind_terminal: (ask) => {
      const { phone_no, device_key, verify_code } = ask.data
      if (phone_no !== ask.user.mobile) throw new Refusal('手机号与您登记的不符')
      if (!ask.school.spendCode(phone_no, verify_code)) throw new Refusal('验证码错误或已失效')
      return { data: { secrete_key: signingKeyOf(ask, device_key) } }
    },

    srv_pay_qrcode_trade_record_order: (ask) => {
      if (isRepeated(ask)) return booked
      const order = unpaidOrder(ask.school, { order_id: ask.data.order_id })
      const merchant = order.merchant_no ?? order.merchant_code
      const charge = {
        amount: order.order_amount,
        trade_type: order.order_no ? '餐饮消费' : '商城购物',
        trade_details: String(order.merchant_name ?? merchant),
        order_no: numberOf(order),
        payee: accountOf(ask.school, 'user_number', order.merchant_no),
      }
      return takeSigned(ask, charge, () => {
        markPaid(ask.school, order)
        payShops(ask, order)
      })
    },

    srv_pay_qrcode_trade_record: transfer,
  },

  paths: {
    '/anonymous/qvtch/verifyCode': (ask) => {
      const { data, school, user, cookie } = ask
      if (!user.user_number || holderOf(data.phone_no, ask) !== user)
        throw new Refusal('手机号与您登记的不符')
      if (!school.spendCode(user.mobile, data.verify_code)) throw new Refusal('验证码错误或已失效')
      school.store
        .rows('bank_resets')
        .push({ session: cookie?.('session'), until: Date.now() + 5 * 60 * 1000 })
      return { state: 'SUCCESS', resultMessage: '验证成功' }
    },
    '/anonymous/qvtch/altpaypas': ({ data, school, user, cookie }) => {
      const resets = school.store.rows('bank_resets')
      const session = cookie?.('session')
      const proof = resets.findIndex((row) => row.session === session && Number(row.until) > Date.now())
      if (!user.user_number || data.user_number !== user.user_number || proof < 0)
        throw new Refusal('请先验证手机')
      const account = accountOf(school, 'user_number', user.user_number)
      if (!account) throw new Refusal('支付账户不存在')
      setPassword(account, data.paypas)
      resets.splice(proof, 1)
      return { state: 'SUCCESS', resultMessage: '密码设置成功' }
    },
  },
})

function transfer(ask: Ask): Row {
  const { get_signature, trade_amount, trade_details, order_no, pay_password } = ask.data
  const account = ownAccount(ask)
  const payee = accountOf(ask.school, 'signature', get_signature)
  if (payee?.account_state !== '正常') throw new Refusal('对方账户异常')
  if (payee === account) throw new Refusal('不能向自己转账')
  const order = unpaidOrder(ask.school, { number: order_no })
  // Otherwise, buyers could send the money to a friend, and still get their meal.
  if (order.merchant_no !== payee!.user_number) throw new Refusal('收款人与订单不符')
  if (Number(order.order_amount) !== Number(trade_amount)) throw new Refusal('转账金额与订单不符')
  const question = askPassword(account, pay_password)
  if (question) return question
  const trade = { trade_type: '转账', trade_details: String(trade_details), order_no }
  book(ask, account, { ...trade, amount: trade_amount, payee })
  return { resultCode: 0, resultMessage: '支付成功' }
}

function setPassword(account: Account, password: unknown) {
  if (!/^\d{6}$/.test(String(password))) throw new Refusal('支付密码须为6位数字')
  Object.assign(account, { pay_password: password, wrong: 0 })
}
