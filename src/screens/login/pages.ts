import { pages } from '../../ui/screen/pages'

declare module '../../backend/stage' {
  interface Params {
    /** `isAgain`: the user signs in again above the screens that are open. */
    LoginPage: { isAgain?: boolean }
    CheckMobilePage: { username: string }
    ResetPwdPage: { ssoUrl: string }
  }
}

export default pages({
  LoginPage: [() => import('./LoginPage'), () => import('./LoginPage.vue')],
  ModifyPage: [() => import('./ModifyPage'), () => import('./ModifyPage.vue')],
  CheckMobilePage: [() => import('./CheckMobilePage'), () => import('./CheckMobilePage.vue')],
  ResetPwdPage: [() => import('./ResetPwdPage'), () => import('./ResetPwdPage.vue')],
})
