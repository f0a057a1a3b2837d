import { describe, expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { addressInfoUpdate, orderAddressInfoAdd, orderAddressInfoUpdate } from './addressForms'
import { addressInfoList } from './addressLists'
import { addresses } from './requests'

const two = {
  [`${addresses}_select`]: rows({ id: 1, is_default: '是' }, { id: 2, is_default: '否' }),
  [addresses]: rows(),
}

it('sets the new default address before it clears the old one', async () => {
  const { open, asked } = fakeApp({ answer: two })
  const screen = await open(addressInfoList)
  await screen.changestate(true, screen.list.rows[1]!)
  expect(asked.slice(1).map(({ condition, data }) => [condition![0]!.value, data])).toEqual([
    [2, [{ is_default: '是' }]],
    [1, [{ is_default: '否' }]],
  ])
})

it('an address without a key is neither deleted nor made the default', async () => {
  const { open, written, asked } = fakeApp({ answer: two })
  const screen = await open(addressInfoList)
  asked.length = 0
  await screen.changestate(true, { is_default: '否' })
  await screen.addressDetail(null as never)
  const changes = asked.filter(({ queryMethod }) => queryMethod !== 'select')
  expect([written(addresses), changes]).toEqual([[], []])
})

it('one address is the default, and shown as such, even if the responses to the change were lost', async () => {
  const stored: Row[] = [
    { id: 1, is_default: '是' },
    { id: 2, is_default: '否' },
  ]
  const { open } = fakeApp({
    answer: {
      [`${addresses}_select`]: () => rows(...stored.map((row) => ({ ...row }))),
      [addresses]: ({ condition, data }) =>
        void Object.assign(
          stored.find(({ id }) => id === condition![0]!.value)!,
          ...(data as Row[]),
        ),
    },
  })
  const screen = await open(addressInfoList)
  await screen.changestate(true, screen.list.rows[1]!)
  expect([stored, screen.list.rows].map((all) => all.map(({ is_default }) => is_default))).toEqual([
    ['否', '是'],
    ['否', '是'],
  ])
})

it.each([
  ['a success', rows(), [1, 2], [1]],
  ['a refusal', refusal('不能删除'), [1, 2], []],
  ['a lost request', undefined, [1, 2], []],
  ['a lost response', undefined, [2], [1]],
])('tells the checkout about an address only if it has been deleted: %s', async (_, answer, left, heard) => {
  const lists = [rows({ id: 1 }, { id: 2 })]
  const { app, open } = fakeApp({
    answer: {
      [`${addresses}_select`]: () => lists.shift() ?? rows(...left.map((id) => ({ id }))),
      [addresses]: answer,
    },
  })
  const ids: unknown[] = []
  app.events.subscribe('to_cartPayadd_delete_address', (id) => ids.push(id))
  await (await open(addressInfoList)).addressDetail(1)
  expect(ids).toEqual(heard)
})

describe('with twelve addresses, of which the list shows ten', () => {
  function start(isLost: boolean) {
    const stored: Row[] = Array.from({ length: 12 }, (_, index) => ({ id: index + 1, is_default: '否' }))
    stored[11]!.is_default = '是'
    const fake = fakeApp({
      answer: {
        [`${addresses}_select`]: ({ condition, page }) => {
          const found = stored.filter((row) =>
            condition!.every(({ colName, value }) => colName === 'create_user' || row[colName] === value),
          )
          const { pageNo, rownumber } = page ?? { pageNo: 1, rownumber: 20 }
          return {
            data: found.slice((pageNo - 1) * rownumber, pageNo * rownumber),
            page: { total: found.length },
          }
        },
        [addresses]: ({ condition, data }) => {
          if (isLost) return undefined
          Object.assign(
            stored.find(({ id }) => id === condition![0]!.value)!,
            ...(data as Row[]),
          )
          return rows()
        },
      },
    })
    return { ...fake, stored }
  }

  it.each([
    ['replaces the old one on the second page', false, [1]],
    ["changes nothing if the old one can't be looked up", true, [12]],
  ])('a new default %s', async (_, isDown, defaults) => {
    const { app, open, stored } = start(false)
    const screen = await open(addressInfoList)
    if (isDown) vi.spyOn(app.api, 'select').mockResolvedValue(undefined)
    await screen.changestate(true, screen.list.rows[0]!)
    expect(stored.filter(({ is_default }) => is_default === '是').map(({ id }) => id)).toEqual(defaults)
  })

  it('an address on the second page stays if the request to delete it was lost', async () => {
    const { app, open } = start(true)
    const ids: unknown[] = []
    app.events.subscribe('to_cartPayadd_delete_address', (id) => ids.push(id))
    const screen = await open(addressInfoList)
    await screen.list.more()
    await screen.addressDetail(12)
    expect([ids, screen.list.rows.length]).toEqual([[], 12])
  })
})

it.each([
  ['no input', {}],
  ['no region', { receive_name: '李娜' }],
  ['a blank receiver', { regional_name: '3号楼', receive_name: ' ' }],
])('does not save an address form with %s', async (_, entered) => {
  const { open, written, toasts } = fakeApp()
  const form = await open(orderAddressInfoAdd)
  Object.assign(form.filters, entered)
  await form.onActionClick('add')
  expect([written(addresses), toasts]).toEqual([[], ['请检查输入！']])
})

it("only the edit form of the user's own list hands its address to the checkout", async () => {
  const { app, open } = fakeApp()
  const ids: unknown[] = []
  app.events.subscribe('to_cartPayadd_add_address', (id) => ids.push(id))
  await (await open(addressInfoUpdate, { id: 1 })).close()
  await (await open(orderAddressInfoUpdate, { id: 2 })).close()
  expect(ids).toEqual([1])
})
