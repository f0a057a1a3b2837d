import { isUnset } from '../../backend/records'
import { itself } from '../../backend/Fact'
import { schoolOf } from '../../backend/deployment'
import { getPayAccountByUId, troubleWith, type PayAccount } from '../../campus/wallet/account'
import { walletOf } from '../../campus/wallet/service'
import { Screen } from '../../ui/screen/Screen'
import { isKind, kinds, type Kind } from './kinds'
import type { Balance } from './tables'

/** Tops a meter up from the wallet. */
export class LifePay extends Screen<'LifePay'> {
  kind?: Kind
  meter: Balance = this.navParams.get('list') ?? {}
  schoolName = ''
  /** The user's account in the wallet. */
  account = this.shows((_: void, isWanted) => getPayAccountByUId(this.app, isWanted), {
    as: itself,
    onAnswer: (account) => account && this.leaveOnTrouble(account),
  })
  /** The chosen amount in yuan; 0 while none is chosen. */
  monery = 0

  override ionViewDidLoad() {
    const { meterNo, name } = this.navParams.data
    if (isUnset(meterNo)) return void this.leave('表编号为空,不能充值,请联系管理员!')
    if (!isKind(name)) return void this.leave('参数异常,请重试!')
    this.kind = name
    void this.app.stored.get('login_school').then((code) => (this.schoolName = schoolOf(code)?.name ?? ''))
  }

  handbtn(amount: number) {
    this.monery = this.monery === amount ? 0 : amount
  }

  async subPay() {
    if (!this.kind || !this.monery) return this.api.presentToast('请输入充值金额!')
    const { app_id } = kinds[this.kind]
    const topUp = { app_id, meterNo: this.navParams.get('meterNo'), order_amount: this.monery }
    await walletOf(this.app).order_Payment(topUp, ({ isUnprepared }) => {
      if (isUnprepared) return
      this.app.events.publish('paymoney_back')
      return this.close()
    })
  }

  private leaveOnTrouble(account: PayAccount) {
    const trouble = troubleWith(
      account,
      '您的账号异常,或者已经被冻结,请联系管理员!',
      '没有您的支付账户,请联系管理员!',
    )
    if (trouble) void this.leave(trouble)
  }
}
