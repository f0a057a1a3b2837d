import { expect, it } from 'vitest'
import { gridOf, handdata } from './menu'

const entry = (app_name: string, sys_name?: string) => ({ app_name, sys_name, app_icon: '' })

it('shows up to nine menu entries; if there are more, the tenth cell opens the full menu', () => {
  const entries = [...'123456789'].map((name) => entry(name))
  expect(gridOf(entries)).toEqual(entries)
  expect(gridOf([...entries, entry('10')]).map(({ app_name }) => app_name)).toEqual([...'123456789', '更多'])
})

it('groups the full menu by system in a fixed order, and leaves unknown systems out', () => {
  const rows = [
    entry('a', 'mall'),
    entry('b', 'FINANCE'),
    entry('c', 'MALL'),
    entry('d', 'FIN'),
    entry('e', 'mall'),
  ]
  const groups = handdata(rows).map(({ name, list }) => [name, ...list.map(({ app_name }) => app_name)])
  expect(groups).toEqual([
    ['财务管理', 'd'],
    ['财务管理', 'b'],
    ['', 'a', 'e'],
  ])
})
