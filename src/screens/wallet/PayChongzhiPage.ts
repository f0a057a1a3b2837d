import { itself } from '../../backend/Fact'
import { fenOf } from '../../backend/money'
import { orderNumber } from '../../campus/wallet/orderNumber'
import { paid, unpaid } from '../../campus/wallet/till'
import {
  askForWechat,
  getWxConfigPara,
  payByWechat,
  untilWechatOpens,
  wxPayAccount,
  type WxPayAccount,
} from '../../campus/wallet/wechat'
import { Screen } from '../../ui/screen/Screen'

/** Puts money into the wallet through WeChat. */
export class PayChongzhiPage extends Screen {
  /** In yuan; 0 while none is chosen. */
  money: 0 | 50 | 100 = 100

  /** The school's WeChat account. It is read at once, so that a missing one is reported before an amount is chosen. */
  private wechat = this.shows((_: void, isWanted) => this.configAccont(isWanted), {
    as: itself,
  })

  override ionViewDidLoad() {
    void askForWechat(this.app)
  }

  selectMoney(money: 50 | 100) {
    this.money = this.money === money ? 0 : money
  }

  async serSbuOrder() {
    const { app, api, money } = this
    if (!money) return api.presentToast('请选择充值金额!')
    const account = await this.wechat.fresh()
    if (!account) return

    const numbered = await orderNumber(app, 'WW', 'chongzhi')
    const order = {
      ...numbered,
      type: 'recharge' as const,
      fen: fenOf(money),
      notice: 'Srv_wechat_recharge_service',
      refused: ({ resultMessage }: { resultMessage?: string }) => resultMessage || '支付下单失败!',
      failed: '充值失败!',
    }
    const left = new Promise<void>((end) => this.atEnd(end))
    // There is no `find`: `orderQuery` asks whether WeChat has taken the money, but is only known to work for tuition.
    const { answer } = await this.write(
      (remember) =>
        untilWechatOpens(left, remember, (remember) =>
          payByWechat(app, account, order, () => !this.isOver, remember),
        ),
      {
        once: { kind: `recharge of ${money}` },
        failureTip: '',
        silenceTip: '没有收到答复，再次充值前请先核对账单',
        keepsAnswer: () => false, // not needed: the user sees the toast on any screen
      },
    )
    // Also if the outcome is unclear: with the old balance on the screen, the user would pay again.
    if (answer !== unpaid) app.events.publish('to_update_balance')
    if (answer === paid) await this.leave('充值成功!')
  }

  /**
   * Reads the school's WeChat account. Closes the screen if there was no response or the account is incomplete. After a
   * refusal, or if no account was found, the screen stays.
   */
  private async configAccont(isWanted: () => boolean): Promise<WxPayAccount | undefined> {
    const row = await getWxConfigPara(this.app, 'o2o')
    if (!isWanted()) return undefined
    if (row?.pay_arg) return wxPayAccount(row.pay_arg)
    if (!row) await this.leave('微信配置参数查询异常,请稍候再试,或联系管理员!')
    else if (row.state !== 'FAILURE' && Object.keys(row).length) await this.close()
    return undefined
  }
}
