import type { App } from './fixtures'

/** Finds a step of the welcome hub. */
export const step = (app: App, name: string) =>
  app.page.locator('[data-action=onlineClick]', { hasText: name })

/** Opens the form of a family member and fills it in. */
export async function fillInFather(app: App) {
  await app.tap('jumpaddpage')
  await app.fill({
    full_name: '何建国',
    occupation: '司机',
    telephone: '13900002007',
    postal_address: '青山县',
  })
  await app.fill({ relationship: '父亲' })
}
