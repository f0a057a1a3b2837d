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
  // If this press has used the last entry, this goes forward to it again, so that the next press still reaches the app.
  setTimeout(() => added || isLeaving || history.forward())
})

/**
 * Leaves the app in two steps: to its first entry, and then to the page before. The first step acts as another press,
 * for which the app calls this function again. If there is no page before, the browser handles the next press.
 */
export function exit() {
  isLeaving = true
  history.go(-added || -1)
}
