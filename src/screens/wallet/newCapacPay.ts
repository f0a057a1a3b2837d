import { itself } from '../../backend/Fact'
import { yuanOf } from '../../backend/money'
import { eq, type Row } from '../../backend/records'
import type { SysUser } from '../../backend/users'
import { walletOf } from '../../campus/wallet/service'
import { isPaid } from '../../campus/wallet/till'
import { noAccount, outOfOrder, WalletScreen, type Reasons } from './WalletScreen'

/** Moves money from the wallet to the campus card, which belongs to an external card system. */
export class newCapacPay extends WalletScreen {
  protected override reasons: Reasons = [outOfOrder, noAccount]
  private user = this.shows(
    async () => {
      await this.app.users.loadUser()
      const { user } = this.app.users
      if (user && Object.keys(user).length) return user
      return void this.api.mention('当前登录信息异常,请重新登录!')
    },
    { as: itself },
  )
  /** The card's record in the external system. A top-up is possible even if it can't be read. */
  card = this.shows((user: SysUser, isWanted) => this.readCard(user, isWanted), {
    as: itself,
    after: this.user,
  })
  /** The chosen amount in yuan; 0 while none is chosen. */
  monery = 0
  panel: 'form' | 'recharging' | 'success' | 'failure' | 'unanswered' = 'form'
  recharSecond = 0
  private isPaying = false
  private countdown = Promise.resolve()

  override ionViewDidLoad() {
    void this.account.refresh()
    this.subscribe('to_newcap_pay_loading', () => {
      if (this.isPaying) this.recharge()
    })
  }

  handbtn(amount: number) {
    this.monery = this.monery === amount ? 0 : amount
  }

  async subNewCapPay() {
    const amount = this.monery // the user can still change the choice while the balance is read
    if (!amount) return this.api.presentToast('请选择充值金额!')
    const account = await this.account.fresh()
    if (!account) return
    if ((yuanOf(account.balance) ?? 0) < amount) {
      return this.api.presentToast('您的余额不足,请先给钱包充值!')
    }

    this.monery = amount
    this.isPaying = true
    const topUp = { app_id: 'newcapec_account' as const, order_amount: amount }
    const result = await walletOf(this.app)
      .order_Payment(topUp)
      .finally(() => (this.isPaying = false))
    const mayBePaid = isPaid(result) || result?.isUnanswered
    // Published before the countdown ends, since the user may have left the screen.
    if (mayBePaid) this.app.events.publish('to_update_balance')
    if (this.isOver || this.panel === 'form') return // the user has left, or never gave the password

    // Only the response decides, even if it arrives after the countdown. If a paid top-up showed as failed, the user
    // would pay again.
    await this.countdown
    const otherwise = result?.isUnanswered ? 'unanswered' : 'failure'
    this.panel = isPaid(result) ? 'success' : otherwise
    // If the old balance stayed on the screen, the user would think that the top-up was lost, and pay again.
    if (mayBePaid) await this.card.refresh({ isOther: true })
    if (isPaid(result) && !this.isOver) this.after(5000, () => void this.toTargetPage())
  }

  toTargetPage() {
    return this.close()
  }

  backTorechar() {
    this.panel = 'form'
  }

  private recharge() {
    this.panel = 'recharging'
    this.countdown = this.wait()
  }

  /** Shows 6 to 0, a second each. A newer countdown ends this one. */
  private async wait() {
    const isCurrent = this.asking('countdown')
    for (let second = 6; second >= 0 && isCurrent(); second--) {
      this.recharSecond = second
      await this.pause(1000)
    }
  }

  /** Reads the card's record. If that fails, tells the user why and returns undefined. */
  private async readCard(
    { card_sid, real_name }: SysUser,
    isWanted: () => boolean,
  ): Promise<Row | undefined> {
    if (!card_sid) return void (await this.leave('您的一卡通编号为空, 请联系管理员!'))
    const answer = await this.api.post_url<Row | null>(`${this.api.url}/qvsys/select`, {
      serviceName: 'srv_newcapec_balance_select',
      interfaceName: 'select',
      colNames: ['*'],
      condition: [
        eq('card_no', card_sid),
        eq('student_id', card_sid),
        { colName: 'student_name', ruleType: '[like]', value: real_name },
      ],
      order: [],
      page: { pageNo: 1, rownumber: 3 },
    })
    if (!isWanted()) return undefined
    if (answer === undefined) return void this.api.mention('服务器连接异常,请稍候在试!')
    if (answer?.state === 'FAILURE') return void this.api.mention(answer.resultMessage)
    if (answer && Object.keys(answer).length) return answer
    return void this.api.mention('查询异常,请联系管理员！')
  }
}
