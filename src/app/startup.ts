// The code that loads at app start, and right after it. `tools/startChunks.js` splits the build to match.
import type { EventBus } from '../backend/events'
import { pages, type Page } from '../ui/screen/pages'

/** The first screens open without the registry, which grows with every screen of the app. */
export const builtIn = new Map<string, Page>([
  ['TabsPage', { load: async () => (await import('./homeScreens')).tabs }],
  ['IndexPage', { load: async () => (await import('./homeScreens')).homeTab }],
  ...Object.entries(
    pages({
      LoginPage: [() => import('../screens/login/LoginPage'), () => import('../screens/login/LoginPage.vue')],
    }),
  ),
])

/** Kept here, because a browser that is offline only shows pictures that are still in memory. */
const failurePicture = new Image()

/**
 * Loads the code of generated screens while the user still reads the menu: most menu entries open one. Also what a
 * browser could no longer load in a dead spot: the code of overlays, such as the question before a form is sent, and
 * the picture above "数据加载失败".
 */
export function prefetchAfterMenu(events: EventBus): void {
  events.subscribe('menu_settled', () =>
    whenIdle(() => {
      failurePicture.src = '/assets/icon/sys_catchhtip.png'
      // If this fails, the tap that needs the code tries again.
      import('./registry')
        .then(({ loadGeneratedView }) => loadGeneratedView())
        .then(() => import('./overlays'))
        .catch(() => {})
    }),
  )
}

function whenIdle(work: () => void): void {
  // iOS has no requestIdleCallback.
  if (typeof requestIdleCallback === 'function') requestIdleCallback(work, { timeout: 1000 })
  else setTimeout(work, 200)
}
