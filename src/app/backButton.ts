import type { Services } from '../backend/services'
import { floating } from './floating'
import type { IonicStage } from './IonicStage'
import { mountedIn } from './mounted'

/** The phone's back button: first what floats, then the top screen, at last the app itself. */
export function handleBackButton(stage: IonicStage, { api, device }: Services) {
  let exitAt = 0
  /** Who taps twice goes back twice, the second time when the first screen has gone. */
  let done: Promise<unknown> = Promise.resolve()

  document.addEventListener('ionBackButton', (event) => {
    const { detail } = event as CustomEvent<{ register(priority: number, act: () => unknown): void }>
    detail.register(101, () => void (done = done.then(back)))
  })

  async function back() {
    const top = floating().at(-1)
    if (top?.classList.contains('undismissable')) return
    if (top) return top.dismiss()

    const active = mountedIn((await stage.nav.getActive())?.element)
    if (active?.screen.goBack()) return
    if (active && (await stage.nav.canGoBack())) await active.screen.close()
    else if (!['TabsPage', 'LoginPage'].includes(active?.name ?? '')) await stage.setRoot('TabsPage')
    else if (Date.now() < exitAt) device.shell.exit()
    else {
      exitAt = Date.now() + 2000
      api.presentToast('再按一次退出应用')
    }
  }
}
