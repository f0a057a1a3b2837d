import { IonicVue, iosTransitionAnimation } from '@ionic/vue'
import { createApp } from 'vue'
import { longPatience } from '../backend/http'
import { createServices } from '../backend/services'
import { findDevice } from '../device'
import { createScreen, openOutside, pictures } from '../ui/screen/provided'
import App from './App.vue'
import { handleBackButton } from './backButton'
import { IonicStage } from './IonicStage'
import { handlePush, startPush } from './pushRouting'
import { prefetchAfterMenu } from './startup'
import './theme.css'

const stage = new IonicStage()
const device = await findDevice()
const app = createServices(device, stage)
stage.app = app

// All tabs of a browser share one login. While somebody signs in or out in one tab, the others stand still, and then they
// start again. Otherwise they would go on in the new user's name.
addEventListener('storage', ({ key, newValue }) => {
  if (key !== 'user_change') return
  app.session.close()
  stop() // also requests: a late response to a login would make the session of all tabs that of its user
  document.body.inert = true
  // The other tab deletes the value at the end, unless it was closed in the middle of a login.
  setTimeout(() => location.reload(), newValue ? longPatience : 0)
})

// After a visit to another website, the back button can show this page as it was left. Browsers such as Firefox don't
// tell it that another user has signed in meanwhile.
const user = async () =>
  String(await Promise.all([app.stored.get('login_school'), app.stored.get('login_name')]))
let lastUser: string | undefined
addEventListener('pagehide', async () => (lastUser = await user()))
addEventListener('pageshow', async ({ persisted }) => {
  if (persisted && lastUser !== (await user())) location.reload()
})

// A file that is dropped beside a field would replace the app. Text can still be dragged into a field.
for (const type of ['dragover', 'drop'] as const)
  addEventListener(type, (event) => {
    const { dataTransfer, target } = event
    const isText = !dataTransfer!.types.includes('Files')
    if (isText && /^(INPUT|TEXTAREA)$/.test((target as Node).nodeName)) return
    event.preventDefault()
    dataTransfer!.dropEffect = 'none'
  })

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
