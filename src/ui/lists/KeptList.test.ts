import { expect, it } from 'vitest'
import type { Response } from '../../backend/records'
import { KeptList } from './KeptList'

const before = '[{"id":9}]'

it.each<[string, string, Response | undefined, boolean, number[], string]>([
  ['shows the cached rows as stale if there is no response', before, undefined, false, [9], 'out of date'],
  ['reports a failure if there is no response and no cached row', '[]', undefined, false, [], 'catch'],
  ['shows the cached rows as stale after a refusal', before, { state: 'FAILURE' }, false, [9], 'out of date'],
  ['keeps the cached rows if the response is empty', before, { data: [] }, false, [9], 'list'],
  ['clears the list if the response is empty and `canEmpty` is set', before, { data: [] }, true, [], 'list'],
  ['keeps the cached rows if the response has no `data`', before, { state: 'SUCCESS' }, true, [9], 'list'],
  ['replaces the cached rows with those of the response', before, { data: [{ id: 7 }] }, false, [7], 'list'],
])('%s', async (_, last, answer, canEmpty, ids, status) => {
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

it('replaces the cached rows on the next scroll if the first page got no response', async () => {
  const answers = [undefined, { data: [{ id: 7 }] }]
  const stored = { rows: async () => JSON.parse(before), set: async () => {} }
  const list = new KeptList(async () => answers.shift(), { stored, key: 'notice_noread_list' })
  await list.showKept()
  await list.refresh()
  await list.more()
  expect(list.rows).toEqual([{ id: 7 }])
})
