// Screens open each other by name. A misspelt name opens nothing, and only this test finds it.
import { expect, it } from 'vitest'
import { open as openSchools } from '../school/open'
import { registry } from '../src/app/registry'
import { getProcName2DetailPage } from '../src/campus/approval/processes'
import { BasePage } from '../src/runtime/BasePage'
import { fakeApp } from '../src/testing/fakeApp'
import type { ScreenClass } from '../src/ui/screen/Screen'

/** Screens that don't exist. Schools still send notifications that link to them. */
const gone = ['KaoqinDeptListPage', 'ShangkeDeptListPage']

it('every link leads to a screen', { timeout: 120_000 }, async () => {
  const declared: string[] = []
  for (const page of registry.values()) declared.push(...(await linksOf((await page.load()).screen)))
  expect(declared).toContain('repairApplyDetail')

  const editions = [undefined, 'pelmo', 'tavro', 'dresk'] as const
  const processes = editions.flatMap((edition) => Object.values(getProcName2DetailPage(edition)))
  const menus = openSchools().flatMap(({ store }) =>
    store.rows('userMenuService').map(({ app_url }) => String(app_url)),
  )
  const named = new Set([...declared, ...processes, ...menus, ...namedInCode()])
  const known = ['TabsPage', ...registry.keys(), ...gone]
  expect([...named].filter((name) => !known.includes(name) && !name.startsWith('http'))).toEqual([])
})

/** Returns the screens that a declared screen links to, including those whose names are computed. */
async function linksOf(Class: ScreenClass): Promise<string[]> {
  if (!(Class.prototype instanceof BasePage)) return []
  const screen = (await fakeApp().open(Class)) as BasePage
  const { actionInfos, lists = {}, lines } = screen.definition
  const targets = [
    ...Object.values(actionInfos).map(({ link }) => link?.url),
    ...Object.values(lists).map(({ view }) => view.detail),
    lines?.entry,
  ]
  const items = ['完成', '待提交'].map((proc_state) => ({ id: 1, proc_state, subCh: [] }))
  const names = targets.flatMap((target) => items.map((item) => screen.evaluate(target, { item })))
  return (await Promise.all(names)).filter((name) => typeof name === 'string')
}

/**
 * Returns the screen names in the source code, since hand-written screens have no definition. A text counts as a name
 * if it ends in "Page" or is passed to a function that opens screens.
 */
function namedInCode(): string[] {
  const sources = import.meta.glob<string>(
    ['../src/**/*.{ts,vue}', '!**/*.test.ts', '!**/{device,runtime}/**'],
    {
      query: '?raw',
      import: 'default',
      eager: true,
    },
  )
  const links =
    /'([A-Z]\w*Page)'|\b(?:nativeOpenPage|openLink|giveWayTo|leaveFor|open|setRoot|modal|popover|stage\.push)\(\s*'(\w+)'|\broot: '(\w+)'/g
  return Object.values(sources).flatMap((code) =>
    [...code.matchAll(links)].map((match) => match.slice(1).join('')),
  )
}
