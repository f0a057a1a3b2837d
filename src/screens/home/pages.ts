import { pages } from '../../ui/screen/pages'

export default pages({
  IndexPage: [() => import('./IndexPage'), () => import('./IndexPage.vue')],
  MoreTabList: [() => import('./MoreTabList'), () => import('./MoreTabList.vue')],
  NoteDetailPage: [() => import('./NoteDetailPage'), () => import('./NoteDetailPage.vue')],
  AcsQrcodePage: [() => import('./AcsQrcodePage'), () => import('./AcsQrcodePage.vue')],
  RichScanPage: [() => import('./RichScanPage'), () => import('./RichScanPage.vue')],
})
