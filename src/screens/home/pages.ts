import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'

declare module '../../backend/stage' {
  interface Params {
    NoteDetailPage: { id?: Value; category?: Value }
  }
}

export default pages({
  IndexPage: [() => import('./IndexPage'), () => import('./IndexPage.vue')],
  MoreTabList: [() => import('./MoreTabList'), () => import('./MoreTabList.vue')],
  NoteDetailPage: [() => import('./NoteDetailPage'), () => import('./NoteDetailPage.vue')],
  AcsQrcodePage: [() => import('./AcsQrcodePage'), () => import('./AcsQrcodePage.vue')],
  RichScanPage: [() => import('./RichScanPage'), () => import('./RichScanPage.vue')],
})
