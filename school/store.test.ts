import { expect, test } from 'vitest'
import type { Area, Ask } from './area'
import { Refusal, type Query } from './query'
import { Store } from './store'

const shop: Area = {
  tables: {
    orders: { rows: [{ id: 7, parcel: 'P1' }], add: (row) => void (row.order_code = `DD${row.id}`) },
    lines: {
      rows: [
        { parcel: 'P1', state: '配送中', create_user: 'S2001' },
        { parcel: 'P2', state: '配送中', create_user: 'S2001' },
      ],
      add: ({ number }) => {
        if (Number(number) > 5) throw new Refusal('库存不足')
      },
    },
    passwords: { rows: [{ password: '123456' }], hidden: true },
  },
}

const anybody = () => true
const writers = { orders: { add: anybody }, lines: { add: anybody, update: anybody, delete: anybody } }

const ask = (query: Query) =>
  ({ query, user: { user_number: 'S2001' }, school: { rights: new Map() } }) as unknown as Ask

function order(number: number): Query {
  const line = { interfaceName: 'add', serviceName: 'lines', data: [{ number }, { number: 1 }] }
  const depend_keys = [{ type: 'column', depend_key: 'order_code', add_col: 'order_code' }]
  return {
    serviceName: 'orders',
    queryMethod: 'commonAdd',
    data: [{ child_data_list: [{ ...line, depend_keys }] }],
  }
}

test('an order and its lines are stored with the order number that the school assigns', () => {
  const store = new Store([shop], undefined, writers)
  const [row] = store.write(order(2), ask({}))
  expect(row).toMatchObject({ id: 8, order_code: 'DD8', create_user: 'S2001' })
  expect(row).not.toHaveProperty('child_data_list')
  expect(store.rows('lines').slice(2)).toMatchObject([
    { order_code: 'DD8', number: 2 },
    { order_code: 'DD8' },
  ])
})

test('a refused line rolls back its order', () => {
  const store = new Store([shop], undefined, writers)
  expect(() => store.together(() => store.write(order(6), ask({})))).toThrow('库存不足')
  expect([store.rows('orders').length, store.rows('lines').length]).toEqual([1, 2])
})

test('a nested update changes only the rows that belong to its parent row', () => {
  const store = new Store([shop], undefined, writers)
  const received = {
    interfaceName: 'update',
    serviceName: 'lines',
    condition: [],
    data: [{ state: '已签收' }],
    depend_condition_keys: [{ type: 'column', depend_key: 'parcel', add_col: 'parcel', ruleType: 'eq' }],
  }
  const data = [{ parcel: 'P1', child_data_list: [received] }]
  store.write({ serviceName: 'orders', queryMethod: 'add', data }, ask({}))
  expect(store.rows('lines').map((row) => row.state)).toEqual(['已签收', '配送中'])
})

test.each<[string, Query, string]>([
  [
    'an update of every row',
    { serviceName: 'lines', queryMethod: 'commonUpdate', data: [{ state: 'x' }] },
    '无条件',
  ],
  ['a deletion of every row', { serviceName: 'lines', queryMethod: 'commonDelete', condition: [] }, '无条件'],
  ['a write to an unknown service', { serviceName: 'lanes', queryMethod: 'commonAdd', data: [{}] }, 'lanes'],
  ['a write to an internal table', { serviceName: 'passwords', queryMethod: 'add', data: [{}] }, 'passwords'],
])('%s is refused', (_, query, message) => {
  expect(() => new Store([shop], undefined, writers).write(query, ask({}))).toThrow(message)
})

test('after a hot reload, only tables with changed seed rows are reset', () => {
  const before = new Store([shop], undefined, writers)
  before.write(order(2), ask({}))
  const edited = { tables: { ...shop.tables, lines: [{ parcel: 'P3' }] } }
  const store = new Store([edited], before, writers)
  expect([store.rows('orders').length, store.rows('lines').length]).toEqual([2, 1])
})
