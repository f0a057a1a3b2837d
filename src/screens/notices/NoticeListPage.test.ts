import { expect, it } from 'vitest'
import { fakeApp } from '../../testing/fakeApp'
import { NoticeListPage } from './NoticeListPage'

it('after a lost first page, a scroll brings the new notices and every page with rows sets the badge', async () => {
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
