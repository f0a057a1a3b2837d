import { IonicVue, iosTransitionAnimation } from '@ionic/vue'
import { createApp } from 'vue'
import { createServices } from '../backend/services'
import { findDevice } from '../device'
import { createScreen, openOutside, pictures } from '../ui/screen/provided'
import App from './App.vue'
import { handleBackButton } from './backButton'
import { IonicStage } from './IonicStage'
import { handlePush, startPush } from './pushRouting'
import { shareLogin } from './sharedLogin'
import { prefetchAfterMenu } from './startup'
import './theme.css'

const stage = new IonicStage()
const device = await findDevice()
const app = createServices(device, stage)
stage.app = app

shareLogin(app)

const root = createApp(App, { stage })
// The code that a tap needs, such as that of a payment, can be missing like that of a screen.
const missing = new WeakSet<object>()
addEventListener('vite:preloadError', ({ payload }) => missing.add(payload))
// In the built app, Vue only logs errors of views and handlers. `reportError` makes the end-to-end tests notice them.
root.config.errorHandler = (error) =>
  missing.has(error as object) ? stage.tellMissingCode() : reportError(error)
root
  .use(IonicVue, {
    mode: 'md',
    navAnimation: iosTransitionAnimation,
    animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
    hardwareBackButton: true,
  })
  .provide(createScreen, (name, params) => stage.create(name, params))
  .provide(openOutside, (url) => device.browser.openOutside(url))
  .provide(pictures, app.images)
  .mount('#app')

device.shell.overlayStatusBar()
prefetchAfterMenu(app.events)
startPush(app)
await stage.setRoot(await app.login.firstScreen())
handlePush(app)
device.offerSteering?.({
  open: (screen, params) => stage.push(screen, params),
  closeAll: () => stage.nav.popToRoot(),
})
handleBackButton(stage, app)
const resume = () => {
  if (document.hidden) return
  stage.toasts.resume()
  app.session.resume()
}
addEventListener('online', resume)
addEventListener('online', () => app.images.tries.value++)
document.addEventListener('visibilitychange', resume)
