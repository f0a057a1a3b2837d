import type { Row } from './records'

/** What the phone shows: screens, and what floats over them. Screens are named, never imported. */
export interface Stage {
  /**
   * Opens a screen above all others, but beneath dialogs and indicators, which keep what the user is doing.
   * `inPlaceOf` is closed as soon as it is covered. A name that no screen has does nothing.
   */
  push(screen: string, params?: Row, inPlaceOf?: Closable): Promise<void>
  setRoot(screen: string, params?: Row): Promise<void>
  /** Ends with what the screen hands back; nothing when it was just closed. */
  modal<Result = Row>(screen: string, params?: Row): Promise<Result | undefined>
  popover<Result = Row>(screen: string, params?: Row, options?: PopoverOptions): Promise<Result | undefined>
  toast(text: string): void
  /** Ends with the number of the button tapped; nothing when the alert was dismissed. */
  alert(alert: AlertTexts): Promise<number | undefined>
  /** Ends with the text as typed, which may be empty; nothing when the dialog was cancelled. */
  askText(question: TextQuestion): Promise<string | undefined>
  /** Asks for a text that nobody should read over the user's shoulder; nothing when it was cancelled. */
  askSecret(title: string, message: string, placeholder: string): Promise<string | undefined>
  choose(title: string, choices: Choice[]): Promise<number | undefined>
  /** Covers the screen until the work has ended, and gives what came of it. */
  whileLoading<Result>(work: Promise<Result>, text?: string, options?: LoadingOptions): Promise<Result>
}

export interface LoadingOptions {
  /** False keeps the back button from dismissing the indicator. Only for work that has a time limit. */
  isDismissable?: boolean
}

export interface Closable {
  close(): Promise<void>
}

export interface PopoverOptions {
  /** The tap that it opens at; in the middle of the screen without one. */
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
  /** The button beside "取消"; "确定" by default. */
  confirm?: string
}

export interface Choice {
  text: string
  icon?: string
}
