import { pages } from '../../ui/screen/pages'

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
