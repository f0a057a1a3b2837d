import { describe, expect, it } from 'vitest'
import { settled } from '../testing/settled'
import { Fact, firstRow } from './Fact'
import type { Response, Row } from './records'

/** A fact whose answers arrive when the test says so. */
function slow({
  as = firstRow as (answer: Response) => Row | undefined,
  after = undefined as Fact<Row> | undefined,
} = {}) {
  const asked: { with: unknown; answer: (answer?: Response) => Promise<void> }[] = []
  const fact = Fact.of(
    (before: Row | void) =>
      new Promise<Response | undefined>((resolve) => {
        asked.push({
          with: before,
          answer: async (answer) => {
            resolve(answer)
            await settled()
          },
        })
      }),
    { as, after: after as Fact<Row | void> },
  )
  return { fact, asked }
}

const row = (id: number): Response => ({ data: [{ id }] })

it.each<[string, Response | undefined, object]>([
  ['fails if there is no response', undefined, { isKnown: false, status: 'catch' }],
  ['fails if the server refuses', { state: 'FAILURE' }, { isKnown: false, status: 'catch' }],
  [
    'accepts a refusal that has rows',
    { state: 'FAILURE', ...row(1) },
    { isKnown: true, status: 'list', value: { id: 1 } },
  ],
  ['accepts an empty result', { data: [] }, { isKnown: true, status: 'list', value: undefined }],
  ['accepts rows', row(1), { isKnown: true, status: 'list', value: { id: 1 } }],
])('%s', async (_, answer, expected) => {
  const { fact, asked } = slow()
  fact.begin()
  expect(fact).toMatchObject({ isKnown: false, status: 'loading' })
  await asked[0]!.answer(answer)
  expect(fact).toMatchObject(expected)
})

it.each([
  [{ state: 'FAILURE' as const }, 1],
  [{ data: [] }, undefined],
])('with takesRefusal, a later answer %j is no failure: the id was 1 and is now %s', async (later, id) => {
  const answers: Response[] = [{ state: 'FAILURE' }, row(1), later]
  const fact = Fact.of(async () => answers.shift(), { as: firstRow, takesRefusal: true })
  await fact.refresh()
  expect(fact).toMatchObject({ isKnown: true, value: undefined })
  await fact.refresh()
  await fact.refresh()
  expect([fact.value?.id, fact.hasFailed]).toEqual([id, false])
})

it('keeps the old value during a new read, and marks it as stale if that read fails', async () => {
  const { fact, asked } = slow()
  fact.begin()
  await asked[0]!.answer(row(1))
  void fact.refresh()
  expect(fact).toMatchObject({ value: { id: 1 }, status: 'loading' })
  await asked[1]!.answer()
  expect(fact).toMatchObject({ value: { id: 1 }, isStale: true })
  void fact.retry()
  await asked[2]!.answer(row(2))
  expect(fact).toMatchObject({ value: { id: 2 }, isStale: false })
  void fact.refresh({ isOther: true })
  expect(fact).toMatchObject({ value: undefined, isKnown: false, status: 'loading' })
})

it.each<[string, Response | undefined, (fact: Fact<Row | undefined>) => unknown, Row | undefined]>([
  ['the new value', row(2), () => {}, { id: 2 }],
  ['undefined, not the old value, if there is no response', undefined, () => {}, undefined],
  ['undefined if the screen was closed meanwhile', row(2), (fact) => fact.end(), undefined],
])('fresh() resolves to %s', async (_, answer, meanwhile, value) => {
  const { fact, asked } = slow()
  fact.begin()
  await asked[0]!.answer(row(1))
  const fresh = fact.fresh()
  meanwhile(fact)
  await asked[1]!.answer(answer)
  expect(await fresh).toEqual(value)
})

it('fails if `as` throws an error, and can then be read again', async () => {
  const answers = [{ data: [] }, row(1)]
  const fact = Fact.of(async () => answers.shift(), { as: ({ data }: Response) => data![0]!.id })
  await expect(fact.refresh()).rejects.toThrow()
  expect(fact.status).toBe('catch')
  await fact.retry()
  expect(fact.value).toBe(1)
})

describe('drops an answer that arrives', () => {
  it.each<[string, (fact: Fact<Row | undefined>) => unknown, Row | undefined]>([
    ['after a newer read has begun', (fact) => fact.refresh(), undefined],
    ['after the user has chosen a value', (fact) => fact.set({ id: 7 }), { id: 7 }],
    ['after the screen was closed', (fact) => fact.end(), undefined],
  ])('%s', async (_, overtake, value) => {
    const { fact, asked } = slow()
    fact.begin()
    void overtake(fact)
    await asked[0]!.answer(row(1))
    expect(fact.value).toEqual(value)
  })
})

it('known() resolves to the value of the newer read that superseded the first', async () => {
  const { fact, asked } = slow()
  const known = fact.known()
  void fact.refresh()
  await asked[0]!.answer(row(1))
  await asked[1]!.answer(row(2))
  expect(await known).toEqual({ id: 2 })
})

it('a fact with `after` is read with the value of that fact, fails with it and is cleared with it', async () => {
  const order = slow()
  const lines = slow({ after: order.fact as Fact<Row> })
  order.fact.begin()
  lines.fact.begin()
  await order.asked[0]!.answer()
  expect([lines.fact.status, lines.asked.length]).toEqual(['catch', 0])

  void lines.fact.retry()
  await order.asked[1]!.answer(row(1))
  expect(lines.asked[0]!.with).toEqual({ id: 1 })
  await lines.asked[0]!.answer(row(11))

  void order.fact.refresh({ isOther: true })
  expect(lines.fact.isKnown).toBe(false)
})

it('a retry also repeats the other failed reads that depend on the same fact', async () => {
  const order = slow()
  const after = order.fact as Fact<Row>
  const [lines, pictures, buyer] = [slow({ after }), slow({ after }), slow({ after })]
  order.fact.begin()
  await order.asked[0]!.answer(row(1))
  await buyer.asked[0]!.answer(row(2))
  for (const { asked } of [lines, pictures]) await asked[0]!.answer()
  void lines.fact.retry()
  expect([order, lines, pictures, buyer].map(({ asked }) => asked.length)).toEqual([1, 2, 2, 1])
})

it('further taps on a retry do not repeat the other reads, which are still under way', async () => {
  const order = slow()
  const after = order.fact as Fact<Row>
  const [lines, pictures] = [slow({ after }), slow({ after })]
  order.fact.set(row(1))
  for (const { fact, asked } of [lines, pictures]) {
    fact.set(row(2)) // so that the failure panel stays above the old value until the next answer
    void fact.refresh()
    await asked[0]!.answer()
  }
  for (let tap = 0; tap < 3; tap++) void lines.fact.retry()
  expect(pictures.asked).toHaveLength(2)
})

it('known() waits for the fact in `after`, and reads a cleared fact again', async () => {
  const order = slow()
  const lines = slow({ after: order.fact as Fact<Row> })
  const known = lines.fact.known()
  await order.asked[0]!.answer(row(1))
  await lines.asked[0]!.answer(row(11))
  expect(await known).toEqual({ id: 11 })

  order.fact.forget()
  void order.fact.known()
  expect(order.asked).toHaveLength(2)
})
