import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'

declare module '../../backend/stage' {
  interface Params {
    CircleDetail: { id: Value }
    CircleDetailSecond: { id: Value }
  }
}

export default {
  ...pages({
    LifeHomePage: [() => import('./LifeHomePage'), () => import('./LifeHomePage.vue')],
    LifeMenu: [() => import('./LifeMenu'), () => import('./LifeMenu.vue')],
    MyLifePage: [() => import('./MyLifePage'), () => import('./MyLifePage.vue')],

    CircleDetail: [() => import('./circle/PostDetail'), () => import('./circle/PostDetail.vue')],
    CircleDetailSecond: [() => import('./circle/PostDetail'), () => import('./circle/PostDetail.vue')],

    LifeHomeTest: [() => import('./samples/LifeHomeTest'), () => import('./samples/LifeHomeTest.vue')],
    LivingCircleHomePage: [
      () => import('./samples/livingCircle'),
      () => import('./samples/LivingCircleHomePage.vue'),
    ],
    MajorsListAllPage: [
      () => import('./samples/livingCircle'),
      () => import('./samples/MajorsListAllPage.vue'),
    ],
    ClassListAllPage: [
      () => import('./samples/livingCircle'),
      () => import('./samples/ClassListAllPage.vue'),
    ],
    ClassHomePage: [() => import('./samples/livingCircle'), () => import('./samples/ClassHomePage.vue')],
    LivingCircleDetailPage: [
      () => import('./samples/livingCircle'),
      () => import('./samples/LivingCircleDetailPage.vue'),
    ],
  }),
  ...generatedPages(
    () => import('./circle/lists'),
    ['themeInfoList', 'themeInfoDetail', 'myThemeInfoList', 'myCommentInfoList'],
  ),
  ...generatedPages(() => import('./circle/forms'), ['themeInfoAdd', 'goodsInfoAdd']),
}
