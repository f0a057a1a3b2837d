import { describe, expect, it } from 'vitest'
import type { Response, Row } from '../../backend/records'
import { PagedList } from './PagedList'

/** A server whose answers arrive when the test says so. */
function slowServer() {
  const asked: { page: number; pages: number; answer: (rows?: number[]) => Promise<void> }[] = []
  const list = new PagedList((page, pages) => {
    return new Promise<Response | undefined>((resolve) => {
      asked.push({
        page,
        pages,
        answer: async (rows) => {
          resolve(
            rows && { data: rows.map((id) => ({ id })), page: { pageNo: page, rownumber: 2, total: 5 } },
          )
          await Promise.resolve()
          await Promise.resolve()
        },
      })
    })
  })
  return { list, asked, ids: () => list.rows.map((row) => row.id) }
}

/** Returns a list that has loaded `pages` pages of ten rows. The test changes `table`, the rows on the server. */
async function scrolled(table: Row[], pages: number) {
  const server = { isDown: false, asked: [] as string[] }
  const list = new PagedList(async (pageNo, count) => {
    server.asked.push(`${pageNo}x${count}`)
    const data = structuredClone(table.slice((pageNo - 1) * 10, (pageNo - 1 + count) * 10))
    return server.isDown ? undefined : { data, page: { pageNo, rownumber: 10 * count, total: table.length } }
  })
  await list.refresh()
  for (let page = 1; page < pages; page++) await list.more()
  server.asked.length = 0
  const toEnd = async () => {
    for (let tries = 0; tries < 30; tries++) await list.more()
    return list.rows
  }
  return { list, server, toEnd }
}

const numbered = (length: number): Row[] => Array.from({ length }, (_, id) => ({ id, state: 'open' }))

describe('PagedList', () => {
  it('drops a response if a newer request was sent meanwhile', async () => {
    const { list, asked, ids } = slowServer()
    void list.refresh()
    void list.refresh({ isOther: true })
    await asked[1]!.answer([3, 4])
    await asked[0]!.answer([1, 2])
    expect(ids()).toEqual([3, 4])

    void list.more()
    void list.refresh({ isOther: true })
    await asked[3]!.answer([7])
    await asked[2]!.answer([5, 6])
    expect(ids()).toEqual([7])
  })

  it('requests a page again if it got no response, and stops after the last page', async () => {
    const { list, asked, ids } = slowServer()
    void list.refresh()
    await asked[0]!.answer([1, 2])
    void list.more()
    await asked[1]!.answer(undefined)
    void list.more()
    await asked[2]!.answer([3, 4])
    void list.more()
    await asked[3]!.answer([5])
    void list.more()
    expect(asked.map(({ page }) => page)).toEqual([1, 2, 2, 3])
    expect(ids()).toEqual([1, 2, 3, 4, 5])
  })

  it('reloads all shown pages, or only the first if the server sends one page at a time', async () => {
    const { list, asked, ids } = slowServer()
    void list.refresh()
    await asked[0]!.answer([1, 2])
    void list.more()
    await asked[1]!.answer([2, 3]) // a new row has moved the others
    expect(ids()).toEqual([1, 2, 3])

    void list.reread()
    expect(asked[2]).toMatchObject({ page: 1, pages: 2 })
    await asked[2]!.answer([0, 1, 2, 3])
    expect(ids()).toEqual([0, 1, 2, 3])

    void list.reread()
    await asked[3]!.answer(undefined)
    expect(ids()).toEqual([0, 1, 2, 3])

    void list.reread()
    await asked[4]!.answer([0, 1]) // the server sends only one page at a time
    await asked[5]!.answer([0, 1])
    void list.more()
    expect(asked[6]).toMatchObject({ page: 2, pages: 1 })
  })

  it.each([
    [1, 1],
    [1, 2],
    [1, 10],
    [3, 11],
  ])('misses no row if %i pages were loaded and %i rows are then deleted', async (pages, drops) => {
    const table = numbered(45)
    const { list, toEnd } = await scrolled(table, pages)
    for (const row of list.rows.slice(0, drops)) list.drop(row)
    table.splice(0, drops)
    expect(await toEnd()).toEqual(table)
  })

  it.each(['before', 'after'])('misses no row when a delete is answered %s the next page', async (when) => {
    const table = numbered(45)
    const { list, toEnd } = await scrolled(table, 1)
    table.shift()
    const page = list.more()
    if (when === 'after') await page
    list.drop(list.rows[0]!)
    await page
    expect(await toEnd()).toEqual(table)
  })

  it.each<[string, (table: Row[], list: PagedList) => void]>([
    ['a deletion on this screen', (table, list) => (list.drop(list.rows[2]!), table.splice(2, 1))],
    ['a deletion by somebody else', (table) => table.splice(2, 1)],
    ['an addition', (table) => table.unshift({ id: 500 })],
  ])('shows each remaining row once and up to date after %s', async (_, change) => {
    const table = numbered(22)
    const { list, toEnd } = await scrolled(table, 1)
    table[9]!.state = 'done'
    change(table, list)
    const isThere = ({ id }: Row) => table.some((row) => row.id === id)
    expect((await toEnd()).filter(isThere)).toEqual(table.filter(({ id }) => id !== 500))
  })

  it.each([null, 7])('shows all rows that share the id %s', async (id) => {
    const table = Array.from({ length: 25 }, (_, seat) => ({ id, seat }))
    const { toEnd } = await scrolled(table, 1)
    table.splice(20, 0, { id, seat: 25 })
    expect(await toEnd()).toEqual(table)
  })

  it('stops after the first response if the service has no paging', async () => {
    const list = new PagedList(async () => ({ data: [{ name: 'a' }, { name: 'b' }] }))
    await list.refresh()
    await list.more()
    expect([list.rows.length, list.isComplete]).toEqual([2, true])
  })

  it('keeps the objects of unchanged rows on a reload, with the properties that a screen has added', async () => {
    const table = numbered(3)
    const { list } = await scrolled(table, 1)
    const [ticked, changed] = list.rows
    Object.assign(ticked!, { isTicked: true, state: 'guessed' })
    table[1]!.state = 'done'
    let told: Row[] = []
    list.onAnswer = (_, rows) => (told = rows)
    await list.reread()
    expect(list.rows).toEqual([{ ...table[0], isTicked: true }, table[1], table[2]])
    expect(list.rows[0]).toBe(ticked)
    expect(list.rows[1]).not.toBe(changed)
    expect(told[0]).toBe(ticked)
  })

  it.each<[string, number, (table: Row[]) => unknown, string[]]>([
    ['has changed', 34, (table) => (table[34]!.state = 'done'), ['4x1']],
    ['was deleted', 34, (table) => table.splice(34, 1), ['4x1']],
    ['was deleted at the top of its page', 30, (table) => table.splice(30, 1), ['4x1']],
    ['was deleted at the end of the list', 79, (table) => table.splice(79, 1), ['8x1']],
    ['has moved to the top', 34, (table) => table.unshift(...table.splice(34, 1)), ['4x1', '1x1']],
    ['was pushed to the next page by a new row', 39, (table) => table.unshift({ id: 500 }), ['4x1', '1x1']],
  ])(
    'reloads one or two pages of a long list, and misses no row, if the tapped row %s',
    async (_, place, change, asked) => {
      const table = numbered(120)
      const { list, server, toEnd } = await scrolled(table, 8)
      change(table)
      await list.reread(list.rows[place])
      expect(server.asked).toEqual(asked)
      expect(await toEnd()).toEqual(table)
    },
  )

  it.each([2, 8])('marks its %i pages as stale after a failed reload until a retry works', async (pages) => {
    const table = numbered(120)
    const { list, server } = await scrolled(table, pages)
    table[15]!.state = 'done'
    server.isDown = true
    await list.reread(list.rows[15])
    expect([list.isStale, list.rows.length]).toEqual([true, pages * 10])
    await list.refresh() // as pull-to-refresh does
    expect([list.isStale, list.rows.length]).toEqual([true, pages * 10])
    server.isDown = false
    await list.reread()
    expect([list.isStale, list.rows[15]!.state]).toEqual([false, 'done'])
  })
})
