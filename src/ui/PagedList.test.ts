import { describe, expect, it } from 'vitest'
import type { Response } from '../backend/records'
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

describe('PagedList', () => {
  it('drops the answer to a question that a newer one has overtaken', async () => {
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

  it('asks again for a further page that got no answer, and stops at the end', async () => {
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

  it('finds its place again, as far as the server lets it', async () => {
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
    await asked[4]!.answer([0, 1]) // it gives no more than a page at a time
    await asked[5]!.answer([0, 1])
    void list.more()
    expect(asked[6]).toMatchObject({ page: 2, pages: 1 })
  })

  it('misses no row after one was taken out', async () => {
    const { list, asked, ids } = slowServer()
    void list.refresh()
    await asked[0]!.answer([1, 2])
    list.drop(list.rows[0]!)
    void list.more()
    expect(asked[1]!.page).toBe(1)
    await asked[1]!.answer([2, 3])
    expect(ids()).toEqual([2, 3])
  })
})
