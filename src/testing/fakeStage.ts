import type { Row } from '../backend/records'
import type { Stage } from '../backend/stage'

/** The user's replies to one kind of dialog: a list that is used up in order, or a function of the dialog. */
type Reply<Dialog extends keyof Stage, Result> =
  | (Result | undefined)[]
  | ((...dialog: Parameters<Stage[Dialog]>) => Result | undefined | Promise<Result | undefined>)

/** Unless the test says otherwise, the user taps the last button of an alert and dismisses everything else. */
export interface Replies {
  /** The number of the button; 0 declines a confirmation. */
  alert?: Reply<'alert', number>
  choose?: Reply<'choose', number>
  askText?: Reply<'askText', string>
  askSecret?: Reply<'askSecret', string>
  modal?: Reply<'modal', unknown>
  popover?: Reply<'popover', unknown>
}

/** Creates a stage that draws nothing and records what the user would see. */
export function fakeStage(replies: Replies = {}) {
  /** In order: the text of each toast and dialog, and `[name, params]` of each screen that was opened. */
  const seen: unknown[] = []
  const toasts: string[] = []
  /** Pushed screens, new roots, modals and popovers, with their live parameters. */
  const opened: [screen: string, params?: Row][] = []
  let loading = 0

  function show(screen: string, params?: Row) {
    opened.push([screen, params])
    const { previousPage: _opener, ...given } = params ?? {}
    seen.push([screen, given])
  }

  const stage: Stage = {
    push: async (screen, params) => show(screen, params),
    popTo: async (screen) => void seen.push(['back to', screen]),
    setRoot: async (screen, params) => show(screen, params),
    reread: async () => void seen.push('read again'),
    async modal<Result>(screen: string, params?: Row) {
      show(screen, params)
      return (await next(replies.modal, screen, params)) as Result | undefined
    },
    async popover<Result>(screen: string, params?: Row) {
      show(screen, params)
      return (await next(replies.popover, screen, params)) as Result | undefined
    },
    toast(text) {
      toasts.push(text)
      seen.push(text)
    },
    mention(text) {
      this.toast(text)
    },
    async alert(alert) {
      seen.push(alert.message || alert.title)
      return replies.alert ? next(replies.alert, alert) : alert.buttons.length - 1
    },
    async askText(question) {
      seen.push(question.title)
      return next(replies.askText, question)
    },
    async askSecret(title, message, placeholder) {
      seen.push(title)
      return next(replies.askSecret, title, message, placeholder)
    },
    async choose(title, choices) {
      seen.push(title)
      return next(replies.choose, title, choices)
    },
    whileLoading(work) {
      loading++
      return work.finally(() => loading--)
    },
  }
  return { stage, seen, toasts, opened, isLoading: () => loading > 0 }
}

/** From now on, the user goes back from each loading indicator instead of waiting. */
export function goBackFromWaits(stage: Stage) {
  stage.whileLoading = (work, _, { onDismiss } = {}) => {
    onDismiss?.()
    return work
  }
}

function next<Dialog extends unknown[], Result>(
  reply: Result[] | ((...dialog: Dialog) => Result | Promise<Result>) | undefined,
  ...dialog: Dialog
) {
  return Array.isArray(reply) ? reply.shift() : reply?.(...dialog)
}
