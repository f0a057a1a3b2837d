import { pages } from '../../ui/screen/pages'

export default pages({
  LoginPage: [() => import('./LoginPage'), () => import('./LoginPage.vue')],
  ModifyPage: [() => import('./ModifyPage'), () => import('./ModifyPage.vue')],
  CheckMobilePage: [() => import('./CheckMobilePage'), () => import('./CheckMobilePage.vue')],
  ResetPwdPage: [() => import('./ResetPwdPage'), () => import('./ResetPwdPage.vue')],
})
