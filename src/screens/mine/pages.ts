import { pages } from '../../ui/screen/pages'
import type { VersionInfo } from '../../backend/upgrade'

declare module '../../backend/stage' {
  interface Params {
    AboutPage: { ver: VersionInfo }
  }
}

const personal = () => import('./PersonalPage.vue')
const text = () => import('./TextPage.vue')

export default pages({
  PersonPage: [() => import('./PersonPage'), () => import('./PersonPage.vue')],
  sysUserDetailPage: [() => import('./sysUserDetailPage'), personal],
  PersonDetailPage: [() => import('./PersonDetailPage'), personal],
  AboutPage: [() => import('./AboutPage'), () => import('./AboutPage.vue')],
  AboutExPlainPage: [() => import('./texts'), text],
  AboutPrivacyPage: [() => import('./texts'), text],
  AboutCopyRightPage: [() => import('./texts'), text],
  AboutHelpPage: [() => import('./texts'), text],
  CalendarPage: [() => import('./CalendarPage'), () => import('./CalendarPage.vue')],
  CalendarDeatil: [() => import('./CalendarDeatil'), () => import('./CalendarDeatil.vue')],
})
