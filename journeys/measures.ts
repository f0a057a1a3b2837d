// Measuring functions for the benchmark. If possible, they use the CPU time of the page's main thread, which depends
// less on the load of the machine than wall-clock time.
import type { Locator, Page } from '@playwright/test'

export function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}

/** Returns a function that tells the CPU time of the page's main thread since its last call, in milliseconds. */
export async function stopwatch(page: Page): Promise<() => Promise<number>> {
  const browser = await page.context().newCDPSession(page)
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' })
  let last = 0
  const read = async () => {
    const { metrics } = await browser.send('Performance.getMetrics')
    const now = metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
    const passed = now - last
    last = now
    return passed
  }
  await read()
  return read
}

type TraceEvent = { name: string; pid: number; tid: number; tdur?: number; args: { name?: string } }

/** Returns the longest task of the page's main thread during `work`, in ms. The CPU is as slow as a cheap phone's. */
export async function longestTask(page: Page, slowdown: number, work: () => Promise<void>): Promise<number> {
  const browser = page.context().browser()!
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  // Without "-*" Chromium traces all its default categories too, and their cost would count as ours.
  await browser.startTracing(page, { categories: ['-*', 'disabled-by-default-devtools.timeline'] })
  await work()
  const events: TraceEvent[] = JSON.parse(String(await browser.stopTracing())).traceEvents
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })

  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}/${tid}`
  const pageThreads = events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf)
  const tasks = events.filter((event) => event.name === 'RunTask' && pageThreads.includes(threadOf(event)))
  if (!tasks.length) throw new Error('The trace holds no task of the page')
  return tasks.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur), 0) / 1000
}

/** Returns the wall-clock time from the tap until `selector` is in the page, in milliseconds. */
export async function tapToSight(page: Page, tap: () => Promise<void>, selector: string): Promise<number> {
  const watch = await page.evaluateHandle((wanted) => {
    let tapped = 0
    addEventListener('click', () => (tapped = performance.now()), true)
    const passed = new Promise<number>((resolve) => {
      new MutationObserver((_, observer) => {
        if (!document.querySelector(wanted)) return
        observer.disconnect()
        resolve(performance.now() - tapped)
      }).observe(document.body, { childList: true, subtree: true })
    })
    return { passed }
  }, selector)
  await tap()
  return watch.evaluate(({ passed }) => passed)
}

/** Scrolls to the end of a list of cards and waits until the next page is drawn. Returns the number of cards. */
export function scrollOn(content: Locator): Promise<number> {
  return content.evaluate(async (element: HTMLIonContentElement) => {
    const scroller = await element.getScrollElement()
    const cards = element.getElementsByTagName('article')
    const before = cards.length
    // Ionic ignores a scroll event while it still processes the last page, so this scrolls until the next page comes.
    for (let frame = 0; cards.length === before; frame++) {
      if (frame % 10 === 0) scroller.scrollTop = scroller.scrollHeight
      if (frame % 10 === 9) scroller.scrollTop -= 5
      await new Promise(requestAnimationFrame)
    }
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn, 50)))
    return cards.length
  })
}
