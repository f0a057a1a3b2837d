import { noAnswerToRead } from './http'
import type { Row } from './records'

/**
 * The parameters of the screens, by name. An area adds its own in `pages.ts`:
 * `declare module '../../backend/stage' { interface Params { … } }`.
 */
export interface Params {
  /** Stands for every screen that is not listed. */
  'any screen': Row
}

export type ParamsOf<Name extends string> = Params[Name extends keyof Params ? Name : 'any screen']

/** Navigation, overlays and toasts. Screens are opened by name, never imported. */
export interface Stage {
  /**
   * Opens a screen on top of the stack. Open dialogs and loading indicators stay above it, because the user may still
   * need them. `inPlaceOf` is closed as soon as the new screen covers it. Nothing happens if the name is unknown, or if
   * the user goes back while the code of the screen is loading.
   */
  push<Name extends string>(screen: Name, params?: ParamsOf<Name>, inPlaceOf?: Closable): Promise<void>
  /** Closes the screens above the topmost one of this name; nothing happens when there is none. */
  popTo(screen: string): Promise<void>
  setRoot<Name extends string>(screen: Name, params?: ParamsOf<Name>): Promise<void>
  /** Makes the visible screen read its data again, as if the user had just come back to it. */
  reread(): Promise<void>
  /**
   * Resolves to the result that the screen closes with; undefined when dismissed. The opener names its type:
   * `const chosen: User[] | undefined = await stage.modal(…)`.
   */
  modal<Name extends string, Result = Row>(screen: Name, params?: ParamsOf<Name>): Promise<Result | undefined>
  popover<Name extends string, Result = Row>(
    screen: Name,
    params?: ParamsOf<Name>,
    options?: PopoverOptions,
  ): Promise<Result | undefined>
  /** Shows the outcome of a write, a payment or a check, at once and for the full time. */
  toast(text: string): void
  /** Shows a message about a read. It waits while the toast of an outcome is visible. */
  mention(text: string): void
  /** Resolves to the index of the tapped button; undefined when dismissed. */
  alert(alert: AlertTexts): Promise<number | undefined>
  /** Resolves to the typed text, which may be empty; undefined when cancelled. */
  askText(question: TextQuestion): Promise<string | undefined>
  /** Prompts with a password input; undefined when cancelled. */
  askSecret(title: string, message: string, placeholder: string): Promise<string | undefined>
  choose(title: string, choices: Choice[]): Promise<number | undefined>
  /** Blocks the screen with a loading indicator until `work` settles, and passes its result on. */
  whileLoading<Result>(work: Promise<Result>, text?: string, options?: LoadingOptions): Promise<Result>
}

export interface LoadingOptions {
  /** False keeps the back button from dismissing the indicator. Only for work that has a time limit. */
  isDismissable?: boolean
  /** Called when it is dismissed before `work` has settled. */
  onDismiss?: () => void
}

/**
 * Shows a loading indicator until `work` ends. If the user closes it with the back button, resolves to undefined and
 * shows the toast `told`, if there is one.
 */
export function unlessGivenUp<Result>(
  stage: Stage,
  work: Promise<Result>,
  text?: string,
  told?: string,
): Promise<Result | undefined> {
  return new Promise((end, fail) => {
    const onDismiss = () => {
      if (told) stage.toast(told)
      end(undefined)
    }
    stage.whileLoading(work, text, { onDismiss }).then(end, fail)
  })
}

/**
 * Waits for a read that a tap needs. If there is no response, says so in a toast and resolves to undefined. If the user
 * goes back instead of waiting, only resolves to undefined.
 */
export async function waitForRead<Result>(
  stage: Stage,
  read: Promise<Result | undefined>,
): Promise<Result | undefined> {
  const ending = await unlessGivenUp(
    stage,
    read.then((result) => ({ result })),
  )
  if (ending && !ending.result) stage.toast(noAnswerToRead)
  return ending?.result
}

export interface Closable {
  close(): Promise<void>
}

export interface PopoverOptions {
  /** False if the popover has an input: a tap outside, meant to close the keyboard, would discard the typed text. */
  backdropDismiss?: boolean
  /** The tap event to anchor the popover at; centred without one. */
  at?: Event
  cssClass?: string
}

export interface AlertTexts {
  title: string
  /** Plain text; "\n" breaks a line. */
  message?: string
  buttons: string[]
}

export interface TextQuestion {
  title: string
  message?: string
  placeholder?: string
  /** The initial text of the input. */
  value?: string
  /** The button beside "取消"; "确定" by default. */
  confirm?: string
}

export interface Choice {
  text: string
  icon?: string
}
