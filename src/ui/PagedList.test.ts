import { describe, expect, it } from 'vitest'
import type { Response } from '../backend/records'
import { PagedList } from './PagedList'

/** A server whose answers arrive when the test says so. */
function slowServer() {
  const asked: { page: number; answer: (rows?: number[]) => Promise<void> }[] = []
  const list = new PagedList((page) => {
    return new Promise<Response | undefined>((resolve) => {
      asked.push({
        page,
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
})
