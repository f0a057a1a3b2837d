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
  ['no answer', undefined, { isKnown: false, status: 'catch' }],
  ['a refusal', { state: 'FAILURE' }, { isKnown: false, status: 'catch' }],
  [
    'a refusal with rows',
    { state: 'FAILURE', ...row(1) },
    { isKnown: true, status: 'list', value: { id: 1 } },
  ],
  ['nothing found', { data: [] }, { isKnown: true, status: 'list', value: undefined }],
  ['rows', row(1), { isKnown: true, status: 'list', value: { id: 1 } }],
])('after %s', async (_, answer, expected) => {
  const { fact, asked } = slow()
  fact.begin()
  expect(fact).toMatchObject({ isKnown: false, status: 'loading' })
  await asked[0]!.answer(answer)
  expect(fact).toMatchObject(expected)
})

it.each([
  [{ state: 'FAILURE' as const }, 1],
  [{ data: [] }, undefined],
])('where a refusal counts as an answer, %j leaves of row 1: %s', async (later, id) => {
  const answers: Response[] = [{ state: 'FAILURE' }, row(1), later]
  const fact = Fact.of(async () => answers.shift(), { as: firstRow, takesRefusal: true })
  await fact.refresh()
  expect(fact).toMatchObject({ isKnown: true, value: undefined })
  await fact.refresh()
  await fact.refresh()
  expect([fact.value?.id, fact.hasFailed]).toEqual([id, false])
})

it('keeps what was known while it is asked again, and says when that has failed', async () => {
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
  ['nothing in place of an old one', undefined, () => {}, undefined],
  ['nothing to who has left', row(2), (fact) => fact.end(), undefined],
])('a fresh value is %s', async (_, answer, meanwhile, value) => {
  const { fact, asked } = slow()
  fact.begin()
  await asked[0]!.answer(row(1))
  const fresh = fact.fresh()
  meanwhile(fact)
  await asked[1]!.answer(answer)
  expect(await fresh).toEqual(value)
})

it('can be asked again after an answer that its reader has choked on', async () => {
  const answers = [{ data: [] }, row(1)]
  const fact = Fact.of(async () => answers.shift(), { as: ({ data }: Response) => data![0]!.id })
  await expect(fact.refresh()).rejects.toThrow()
  expect(fact.status).toBe('catch')
  await fact.retry()
  expect(fact.value).toBe(1)
})

describe('a late answer is dropped', () => {
  it.each<[string, (fact: Fact<Row | undefined>) => unknown, Row | undefined]>([
    ['after a newer question', (fact) => fact.refresh(), undefined],
    ['after the user has chosen', (fact) => fact.set({ id: 7 }), { id: 7 }],
    ['after the screen was left', (fact) => fact.end(), undefined],
  ])('%s', async (_, overtake, value) => {
    const { fact, asked } = slow()
    fact.begin()
    void overtake(fact)
    await asked[0]!.answer(row(1))
    expect(fact.value).toEqual(value)
  })
})

it('who needs the value gets that of a newer question', async () => {
  const { fact, asked } = slow()
  const known = fact.known()
  void fact.refresh()
  await asked[0]!.answer(row(1))
  await asked[1]!.answer(row(2))
  expect(await known).toEqual({ id: 2 })
})

it('waits for another fact, fails with it, and asks with what it brought', async () => {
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

it('who needs the value waits for the fact before it, and asks for what was forgotten', async () => {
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
