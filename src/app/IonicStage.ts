import type { ActionSheetOptions } from '@ionic/core/components'
import { longPatience } from '../backend/http'
import type { Row } from '../backend/records'
import type { Services } from '../backend/services'
import {
  unlessGivenUp,
  type AlertTexts,
  type Choice,
  type Closable,
  type LoadingOptions,
  type PopoverOptions,
  type Stage,
  type TextQuestion,
} from '../backend/stage'
import { oneAtATime } from '../ui/buttons/oneAtATime'
import { secretInput } from '../ui/forms/secretInput'
import type { Opened } from '../ui/screen/pages'
import { NavParams } from '../ui/screen/Screen'
import { floating } from './floating'
import { delegate, mountedIn } from './mounted'
import { isSame } from './sameParams'
import { builtIn } from './startup'
import { Toasts } from './toasts'

/** The `Stage` on Ionic's navigation stack. Overlays and the screen registry are imported on first use. */
export class IonicStage implements Stage {
  nav!: HTMLIonNavElement
  app!: Services
  readonly toasts = new Toasts()
  private underway: { name: string; params: Row }[] = []
  private floats = oneAtATime()

  /** Loads and constructs a screen; undefined for an unknown name, or if its code can't be loaded. */
  async create(name: string, params?: Row): Promise<Opened | undefined> {
    const code = await this.load(name).catch((error) => {
      console.warn(error)
      this.tellMissingCode()
    })
    if (!code) return undefined
    return { name, view: code.view, screen: new code.screen(this.app, new NavParams(params)) }
  }

  /**
   * Creates a screen for `push` and `float`. In a browser, its code can take seconds. An indicator then shows, and the
   * back button closes that and gives up the new screen. Otherwise it would close the screen below, such as a form.
   */
  private async bring(name: string, params?: Row): Promise<Opened | undefined> {
    const coming = this.create(name, params)
    // Phones have the code in their package. There, an indicator would only flash while a notification opens the app.
    if (this.app.device.platform !== 'web') return coming
    const late = new Promise<true>((end) => setTimeout(end, 500, true))
    const isLate = await Promise.race([late, coming.then(() => false)])
    return isLate ? unlessGivenUp(this, coming) : coming
  }

  /** Only needed in a browser: it is offline, or its server has a new version of the app. */
  tellMissingCode() {
    this.toast('页面打开失败，请检查网络或刷新页面')
  }

  private async load(name: string) {
    const page = builtIn.get(name) ?? (await import('./registry')).registry.get(name)
    return page?.load()
  }

  /** True while a screen is opening. */
  get isOpening(): boolean {
    return this.underway.length > 0
  }

  async push(name: string, params: Row = {}, inPlaceOf?: Closable): Promise<void> {
    // A second tap while the screen is still opening must not open it twice.
    if (this.underway.some((other) => other.name === name && isSame(other.params, params))) return
    const mine = { name, params: { ...params } } // a copy, since screens write into their parameters
    this.underway.push(mine)
    try {
      const opened = await this.bring(name, params)
      if (!opened) return
      // A screen may close itself while it opens. It can be removed only after the push has finished.
      const leave = async () => {
        await Promise.resolve()
        await arrival
        await this.remove(opened)
      }
      // The screen is removed only once, even if the user goes back at the same moment.
      let leaving: Promise<void> | undefined
      opened.screen.close = () => (leaving ??= leave())
      // `leave` waits until the replaced screen is closed too. Otherwise, going back during the opening animation
      // would show that screen again.
      const arrival = this.nav.push(opened as never).then(() => inPlaceOf?.close())
      await arrival
    } finally {
      this.underway.splice(this.underway.indexOf(mine), 1)
    }
  }

  async popTo(name: string): Promise<void> {
    for (let index = (await this.nav.getLength()) - 1; index >= 0; index--) {
      const view = await this.nav.getByIndex(index)
      if (mountedIn(view?.element)?.name === name) return void (await this.nav.popTo(index))
    }
  }

  async setRoot(name: string, params?: Row): Promise<void> {
    const opened = await this.create(name, params)
    if (!opened) return
    // An open overlay, such as a picker, belongs to the screens that are removed.
    await Promise.all(floating().map((overlay) => overlay.dismiss()))
    await this.nav.setRoot(opened as never)
  }

  async reread(): Promise<void> {
    const host = mountedIn((await this.nav.getActive())?.element)?.host
    // Both events are needed: `ScreenTabs` passes "enter" on to the visible tab only after a "leave".
    for (const event of ['ionViewDidLeave', 'ionViewWillEnter']) host?.dispatchEvent(new CustomEvent(event))
  }

  modal<Result>(name: string, params?: Row): Promise<Result | undefined> {
    return this.float(name, params, async (component) => {
      const { modalController } = await overlays()
      return modalController.create({ component })
    })
  }

  popover<Result>(
    name: string,
    params?: Row,
    { at: event, ...options }: PopoverOptions = {},
  ): Promise<Result | undefined> {
    return this.float(name, params, async (component) => {
      const { popoverController } = await overlays()
      return popoverController.create({ component, event, arrow: false, ...options })
    })
  }

  toast(text: string) {
    this.toasts.tell(text)
  }

  mention(text: string) {
    this.toasts.mention(text)
  }

  alert({ title, message, buttons }: AlertTexts): Promise<number | undefined> {
    return this.once(`${title} ${message}`, async () => {
      const { alertController } = await overlays()
      const alert = await alertController.create({
        header: title,
        message,
        buttons: buttons.map((text, index) => ({ text, role: String(index) })),
      })
      await alert.present()
      return choiceOf(await alert.onDidDismiss())
    })
  }

  askText(question: TextQuestion): Promise<string | undefined> {
    return this.once(question.title, () => ask(question))
  }

  askSecret(title: string, message: string, placeholder: string): Promise<string | undefined> {
    return this.once(title, () => ask({ title, message, placeholder }, secretInput))
  }

  choose(title: string, choices: Choice[]): Promise<number | undefined> {
    return this.once(title, async () => {
      const { actionSheetController } = await overlays()
      const buttons: ActionSheetOptions['buttons'] = choices.map((choice, index) => ({
        ...choice,
        role: String(index),
      }))
      const sheet = await actionSheetController.create({ header: title, buttons })
      await sheet.present()
      // Doesn't wait for the closing animation: Safari opens a file chooser only right after the tap.
      return choiceOf(await sheet.onWillDismiss())
    })
  }

  whileLoading<Result>(
    work: Promise<Result>,
    message?: string,
    { isDismissable = true, onDismiss }: LoadingOptions = {},
  ): Promise<Result> {
    let isSettled = false
    const shown = overlays().then(
      async ({ loadingController }) => {
        // It blocks taps at once; the theme makes it visible only after a delay.
        const indicator = await loadingController.create({ message, animated: false })
        indicator.classList.toggle('undismissable', !isDismissable)
        // An iPhone has no back button, so a tap cancels slow work. Not at once: users also tap to keep the screen on.
        if (isDismissable) setTimeout(() => (indicator.backdropDismiss = true), longPatience)
        void indicator.onDidDismiss().then(() => isSettled || onDismiss?.())
        await indicator.present()
        return indicator
      },
      () => undefined, // in a browser that is offline, the work goes on without an indicator
    )
    return work.finally(() => {
      isSettled = true
      void shown.then((indicator) => indicator?.dismiss())
    })
  }

  private float<Result>(
    name: string,
    params: Row | undefined,
    createOverlay: (component: never) => Promise<HTMLIonModalElement | HTMLIonPopoverElement>,
  ): Promise<Result | undefined> {
    return this.once(name, async () => {
      const opened = await this.bring(name, params)
      if (!opened) return undefined
      const overlay = await createOverlay(opened as never)
      opened.screen.close = async (result) => void (await overlay.dismiss(result))
      overlay.delegate = delegate // set after creation: @ionic/vue's controllers overwrite the delegate
      await overlay.present()
      return (await overlay.onDidDismiss<Result>()).data
    })
  }

  /** Stops a double tap from opening two overlays. While one is open, another of the same name counts as dismissed. */
  private once<Result>(name: string, show: () => Promise<Result>): Promise<Result | undefined> {
    return this.floats.run(show, name)
  }

  private async remove({ screen }: Opened): Promise<void> {
    for (let index = (await this.nav.getLength()) - 1; index > 0; index--) {
      const view = await this.nav.getByIndex(index)
      if (mountedIn(view?.element)?.screen === screen) await this.nav.removeIndex(index)
    }
  }
}

const overlays = () => import('./overlays')

async function ask(
  { title, message, placeholder, value, confirm = '确定' }: TextQuestion,
  input: Partial<typeof secretInput> = {},
): Promise<string | undefined> {
  const { alertController } = await overlays()
  const alert = await alertController.create({
    header: title,
    message,
    inputs: [{ name: 'typed', placeholder, value, attributes: { 'aria-label': title, ...input } }],
    buttons: [
      { text: '取消', role: 'cancel' },
      { text: confirm, role: 'confirm' },
    ],
  })
  const dismissal = alert.onDidDismiss()
  await alert.present()
  alert.querySelector('input')?.focus()
  const { role, data } = await dismissal
  return role === 'confirm' ? data.values.typed : undefined
}

function choiceOf({ role }: { role?: string }): number | undefined {
  return role && /^\d+$/.test(role) ? Number(role) : undefined
}
