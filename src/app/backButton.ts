import type { Services } from '../backend/services'
import { floating } from './floating'
import type { IonicStage } from './IonicStage'
import { mountedIn } from './mounted'

/** Handles the hardware back button: dismisses an overlay, else closes the top screen, else exits the app. */
export function handleBackButton(stage: IonicStage, { api, device, login }: Services) {
  let exitAt = 0
  /** Taps are queued: a second one is handled when the first screen has gone. */
  let done: Promise<unknown> = Promise.resolve()

  document.addEventListener('ionBackButton', (event) => {
    const { detail } = event as CustomEvent<{ register(priority: number, act: () => unknown): void }>
    detail.register(101, () => void (done = done.then(back).catch(reportError)))
  })

  async function back() {
    const top = floating().at(-1)
    if (top?.matches('.undismissable')) return
    // The user can't dismiss the login: the requests of the screens below it need a session.
    if (top?.matches(':has([data-screen=LoginPage])')) return leaveApp()
    if (top) return top.dismiss()

    const active = mountedIn((await stage.nav.getActive())?.element)
    if (active?.screen.goBack()) return
    if (active && (await stage.nav.canGoBack())) await active.screen.close()
    else if (!['TabsPage', 'LoginPage'].includes(active?.name ?? '')) {
      await stage.setRoot(await login.firstScreen())
    } else leaveApp()
  }

  function leaveApp() {
    if (Date.now() < exitAt) return device.shell.exit()
    exitAt = Date.now() + 2000
    api.presentToast('再按一次退出应用')
  }
}
