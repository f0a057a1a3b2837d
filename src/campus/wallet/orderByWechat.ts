import { fenOf } from '../../backend/money'
import type { Response } from '../../backend/records'
import type { Remember } from '../../backend/writes'
import type { PayAccount } from './account'
import { orderIdOf, unpaid, type OrderInfo, type Till } from './till'
import { getCacheKey } from './tradeKeys'
import { getWxConfigPara, payByWechat, wxPayAccount } from './wechat'

/** Pays an order through WeChat, unless `isWanted` says that the buyer has cancelled. */
export async function payOrderByWechat(
  app: Till,
  orderInfo: OrderInfo,
  myAccount: PayAccount,
  isWanted: () => boolean,
  remember: Remember,
): Promise<Response | undefined> {
  const fen = fenOf(orderInfo.order_amount)
  if (!fen) {
    app.api.presentToast('缴费金额异常!')
    return unpaid
  }
  const config = await getWxConfigPara(app, 'o2o')
  if (!config) app.api.presentToast('缴费下单失败!')
  if (!config?.pay_arg || !isWanted()) return unpaid

  const more = async () => ({
    app_id: '020',
    type: 'o2o',
    pay_signature: myAccount.signature,
    pay_account_device_key: await app.device.shell.deviceId(),
    pay_account_pay_key: (await getCacheKey(app, myAccount)) ?? '',
    order_id: orderIdOf(orderInfo),
    is_parent: '否',
  })
  const order = {
    type: 'o2o' as const,
    order_no: orderInfo.order_code,
    fen,
    body: `o2o微信支付(unum:${await app.stored.get('user_number')})`,
    notice: 'srv_wechat_o2o_Trade_service',
    more,
    refused: ({ return_msg }: { return_msg?: string }) => return_msg || '缴费下单失败!',
    failed: '缴费失败!',
  }
  return payByWechat(app, wxPayAccount(config.pay_arg), order, isWanted, remember)
}
