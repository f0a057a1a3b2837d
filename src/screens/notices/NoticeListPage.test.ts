import { expect, it } from 'vitest'
import { fakeApp, settled } from '../../testing/fakeApp'
import { NoticeListPage } from './NoticeListPage'

it('scrolling reads the new notices after a lost first page, and each page with rows sets the badge', async () => {
  let isDown = true
  const pages = [[{ id: 8 }], [{ id: 7 }], []]
  const { app, open } = fakeApp({
    stored: { notice_noread_list: '[{"id":1}]' },
    answer: ({ page }) => (isDown ? undefined : { data: pages[page!.pageNo - 1] }),
  })
  const told: string[] = []
  for (const name of ['toNotice', 'noNotice'] as const) app.events.subscribe(name, () => told.push(name))
  const unread = (await open(NoticeListPage)).lists.未读
  expect(unread.rows).toEqual([{ id: 1 }])

  isDown = false
  for (let scroll = 0; scroll < 3; scroll++) await unread.more()
  expect([unread.rows, told]).toEqual([pages.flat(), ['toNotice', 'toNotice']])
})

it('reads all loaded pages of unread notices again when a new notice arrives', async () => {
  const table = Array.from({ length: 45 }, (_, id) => ({ id }))
  const { app, open } = fakeApp({
    stored: { notice_noread_list: '[null,{"id":1}]' }, // an invalid row from an earlier response
    answer: ({ condition, page }) => {
      const { pageNo, rownumber } = page!
      const rows = condition![0]!.ruleType === 'ne' ? table : []
      const data = rows.slice((pageNo - 1) * rownumber, pageNo * rownumber)
      return { data, page: { pageNo, rownumber, total: rows.length } }
    },
  })
  const unread = (await open(NoticeListPage)).lists.未读
  await unread.more()
  await unread.more()
  table.unshift({ id: 99 })
  app.events.publish('notice_arrived_tolist')
  await settled()
  expect(unread.rows.map(({ id }) => id)).toEqual(table.slice(0, 30).map(({ id }) => id))
  expect(JSON.parse((await app.stored.get('notice_noread_list'))!)).toHaveLength(10)
})
