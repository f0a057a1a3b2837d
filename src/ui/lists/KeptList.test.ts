import { expect, it } from 'vitest'
import type { Response } from '../../backend/records'
import { KeptList } from './KeptList'

const before = '[{"id":9}]'

it.each<[string, string, Response | undefined, boolean, number[], string]>([
  ['no answer', before, undefined, false, [9], 'out of date'],
  ['no answer, the first time', '[]', undefined, false, [], 'catch'],
  ['a refusal', before, { state: 'FAILURE' }, false, [9], 'out of date'],
  ['no rows', before, { data: [] }, false, [9], 'list'],
  ['no rows, where that can be', before, { data: [] }, true, [], 'list'],
  ['no list at all, where it can be empty', before, { state: 'SUCCESS' }, true, [9], 'list'],
  ['news', before, { data: [{ id: 7 }] }, false, [7], 'list'],
])('with %s', async (_, last, answer, canEmpty, ids, status) => {
  let kept = last
  const stored = {
    rows: async () => JSON.parse(kept),
    set: async (_: string, text: unknown) => void (kept = String(text)),
  }
  const list = new KeptList(async () => answer, { stored, key: 'index_ann_list', canEmpty })
  await list.showKept()
  await list.refresh()
  expect([list.rows.map((row) => row.id), list.isStale ? 'out of date' : list.status]).toEqual([ids, status])
  expect(kept).toBe(answer?.data?.length ? JSON.stringify(answer.data) : last)
})

it('after a lost first page, the next scroll replaces the cached rows', async () => {
  const answers = [undefined, { data: [{ id: 7 }] }]
  const stored = { rows: async () => JSON.parse(before), set: async () => {} }
  const list = new KeptList(async () => answers.shift(), { stored, key: 'notice_noread_list' })
  await list.showKept()
  await list.refresh()
  await list.more()
  expect(list.rows).toEqual([{ id: 7 }])
})
