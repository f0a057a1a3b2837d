import type { Row } from './records'

/** Navigation, overlays and toasts. Screens are opened by name, never imported. */
export interface Stage {
  /**
   * Opens a screen above all others, but beneath dialogs and indicators, which keep what the user is doing.
   * `inPlaceOf` is closed as soon as it is covered. A name that no screen has does nothing.
   */
  push(screen: string, params?: Row, inPlaceOf?: Closable): Promise<void>
  /** Closes the screens above the topmost one of this name; nothing happens when there is none. */
  popTo(screen: string): Promise<void>
  setRoot(screen: string, params?: Row): Promise<void>
  /** Has the screen on show read again what may have changed beneath it, as on the way back to it. */
  reread(): Promise<void>
  /** Resolves to the result that the screen closes with; undefined when dismissed. */
  modal<Result = Row>(screen: string, params?: Row): Promise<Result | undefined>
  popover<Result = Row>(screen: string, params?: Row, options?: PopoverOptions): Promise<Result | undefined>
  /** Tells an outcome: it shows at once, for its full time. */
  toast(text: string): void
  /** Tells what a read has to say. It waits while an outcome stands. */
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

/** Shows the indicator for what the back button may give up. Then the user reads `told`, and the caller gets nothing. */
export function unlessGivenUp<Result>(
  stage: Stage,
  work: Promise<Result>,
  text: string,
  told: string,
): Promise<Result | undefined> {
  return new Promise((end, fail) => {
    const onDismiss = () => {
      stage.toast(told)
      end(undefined)
    }
    stage.whileLoading(work, text, { onDismiss }).then(end, fail)
  })
}

export interface Closable {
  close(): Promise<void>
}

export interface PopoverOptions {
  /** False where a tap beside it, which only puts the keyboard away, would throw away what was typed. */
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
  /** What the input holds at first. */
  value?: string
  /** The button beside "取消"; "确定" by default. */
  confirm?: string
}

export interface Choice {
  text: string
  icon?: string
}
