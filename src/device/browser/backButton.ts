// Makes the browser's back button act as a phone's hardware back button. A browser only goes back in its history, so
// each tap adds an entry there. Browsers skip entries that a page adds without a tap.

/** The number of added entries up to the current one. `history.state` keeps it when the page reloads. */
let added: number = history.state ?? 0
/** True from `exit` until the next tap. */
let isLeaving = false

addEventListener(
  'click',
  () => {
    isLeaving = false
    if (added < 10) history.pushState(++added, '') // no more, so that the history keeps the pages before the app
  },
  true,
)

addEventListener('popstate', ({ state }) => {
  const isBack = state < added
  added = state ?? 0
  if (!isBack) return
  const dialog = document.querySelector('dialog')
  if (dialog) dialog.close()
  else document.dispatchEvent(new Event('backbutton'))
  // If this press has used up the last entry, the next one would leave the app without a question. So this goes forward
  // to that entry again, unless the user is leaving.
  setTimeout(() => added || isLeaving || history.forward())
})

/**
 * Goes to the app's first entry. The app treats this as another press and calls this function again, which then leads
 * to the page before the app. If there is none, the browser handles the next press.
 */
export function exit() {
  isLeaving = true
  history.go(-added || -1)
}
