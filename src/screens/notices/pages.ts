import { pages } from '../../ui/screen/pages'
import type { MyNotice } from './notice'

declare module '../../backend/stage' {
  interface Params {
    NoticeDetailPage: MyNotice & { category?: string }
    NoticeCommonDetailPage: { content?: string }
  }
}

export default pages({
  NoticeListPage: [() => import('./NoticeListPage'), () => import('./NoticeListPage.vue')],
  NoticeDetailPage: [() => import('./NoticeDetailPage'), () => import('./NoticeDetailPage.vue')],
  NoticeListSearchAutodlgPage: [
    () => import('./NoticeListSearchAutodlgPage'),
    () => import('./NoticeListSearchAutodlgPage.vue'),
  ],
  NoticeCommonDetailPage: [
    () => import('./NoticeCommonDetailPage'),
    () => import('./NoticeCommonDetailPage.vue'),
  ],
})
