let latest = { clientX: 0, clientY: 0 }
// Some tests load every screen without a browser.
globalThis.addEventListener?.('click', (click) => void (latest = click.detail ? click : latest), {
  capture: true,
})

/**
 * Call this when a tap closes something or moves other buttons. For 0.3 s, the place of this tap is covered: the second tap of
 * a double tap would hit what is there now. The cover stays longer while `isBusy` returns true.
 */
export function ignoreDoubleTap(isBusy = () => false): void {
  const cover = document.createElement('div')
  const [left, top] = [latest.clientX - 30, latest.clientY - 30]
  cover.style.cssText = `position: fixed; z-index: 60000; left: ${left}px; top: ${top}px; width: 60px; height: 60px`
  // Not in the body: Ionic gives that a `transform`, so `fixed` would count from its corner. On a computer, that is far
  // from the corner of the window.
  document.documentElement.append(cover)
  const end = () => void (isBusy() ? setTimeout(end, 100) : cover.remove())
  setTimeout(end, 300)
}
