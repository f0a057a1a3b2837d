import { pages } from '../../ui/screen/pages'
import type { RowOf } from '../../backend/tables'
import type { PaymentQuestion } from '../../campus/wallet/payment'

declare module '../../backend/stage' {
  interface Params {
    WalletDetailContentPage: RowOf<'srv_pay_qrcode_trade_record_app'>
    CartPayAddPopPage: PaymentQuestion
    ModifyPayPassPage: { arg: 'forget' }
    BindSignkeyPage: { arg: 'rebind' }
    PayPaymentPage: { signature: string }
    IcBindingPage: { c: string }
  }
}

export default pages({
  WalletIndexPage: [() => import('./WalletIndexPage'), () => import('./WalletIndexPage.vue')],
  WalletDetailListPage: [() => import('./WalletBills'), () => import('./WalletDetailListPage.vue')],
  WalletDetailContentPage: [() => import('./WalletBills'), () => import('./WalletDetailContentPage.vue')],
  CartPayAddPopPage: [() => import('./CartPayAddPopPage'), () => import('./CartPayAddPopPage.vue')],
  ModifyPayPassPage: [() => import('./ModifyPayPassPage'), () => import('./ModifyPayPassPage.vue')],
  CheckPayMobilePage: [() => import('./CheckPayMobilePage'), () => import('./CheckPayMobilePage.vue')],
  BindSignkeyPage: [() => import('./BindSignkeyPage'), () => import('./BindSignkeyPage.vue')],
  PaymentQrcodePage: [() => import('./PaymentQrcodePage'), () => import('./CodeCard.vue')],
  CodeShow: [() => import('./CodeShow'), () => import('./CodeCard.vue')],
  PayPaymentPage: [() => import('./PayPaymentPage'), () => import('./PayPaymentPage.vue')],
  PayChongzhiPage: [() => import('./PayChongzhiPage'), () => import('./PayChongzhiPage.vue')],
  OneCardPage: [() => import('./OneCardPage'), () => import('./OneCardPage.vue')],
  newCapacPay: [() => import('./newCapacPay'), () => import('./newCapacPay.vue')],
  IcBindingPage: [() => import('./IcBindingPage'), () => import('./IcBindingPage.vue')],
  SchoolCardPage: [() => import('./SchoolCardPage'), () => import('./SchoolCardPage.vue')],
})
