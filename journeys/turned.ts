// A small phone on its side. The camera is at the left, the navigation bar at the right, and the home bar at the bottom.
import type { Page } from '@playwright/test'

export const turned = { width: 740, height: 360 }
/** How many pixels of each side the bars and the camera cover. */
export const covered = { top: 24, right: 48, bottom: 21, left: 32 }

export async function turn(page: Page) {
  await page.setViewportSize(turned)
  await page.evaluate((covered) => {
    for (const [side, width] of Object.entries(covered))
      document.documentElement.style.setProperty(`--safe-area-inset-${side}`, `${width}px`)
  }, covered)
}
