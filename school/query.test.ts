import { expect, test } from 'vitest'
import { isAimed, matches, page, type Condition, type Query } from './query'

const rows = [
  {
    id: 1,
    name: '实训楼漏水',
    kind: '物业报修',
    time: '2019-05-09 08:00:00',
    year: 2018,
    cost: 0.1,
    done: null,
  },
  {
    id: 2,
    name: '教室投影 T-800',
    kind: '其他',
    time: '2019-05-10 09:30:00',
    year: 2018,
    cost: 0.2,
    done: '是',
  },
  { id: 3, name: '宿舍门锁', kind: '物业报修', time: '2019-05-11 00:00:00', year: 2019, cost: 9, done: '' },
  { id: 12, name: '路灯不亮', kind: '物业报修', time: '20190512201500', year: 2020, cost: 10 },
]

const idsOf = (query: Query) =>
  page(
    rows.filter((row) => matches(row, query)),
    query,
  ).data.map((row) => row.id)

test.each<[colName: string, ruleType: string | undefined, value: unknown, ids: number[]]>([
  ['id', 'eq', '1', [1]], // "12" is another row
  ['kind', undefined, '其他', [2]],
  ['done', 'eq', undefined, []], // a condition without a value matches no row, not even an empty cell
  ['done', 'ne', '是', [1, 3, 12]], // an empty cell differs too
  ['name', 'like', 't-8', [2]],
  ['name', '[like]', '门', [3]],
  ['name', 'like', '%', []], // no wildcard
  ['id', 'in', '3, 12', [3, 12]],
  ['id', 'in', 2, [2]],
  ['id', 'in', '', []],
  ['time', 'between', ['2019-05-09', '2019-05-10'], [1, 2]], // the last day counts to its end
  ['time', 'between', ['2019-5-9', '2019-5-10'], [1, 2]],
  ['time', 'between', ['2019-05-10 09:30:00', '2019-05-11 00:00:00'], [2, 3]],
  ['time', 'between', ['2019-05-12 00:00:00', '2019-05-12 23:59:59'], [12]], // row 12 has a time without separators
  ['year', 'between', [2017, 2018], [1, 2]],
  ['cost', 'between', ['9', '10'], [3, 12]], // by number: as texts "10" comes before "9"
  ['time', 'between', ['2019-05-09', ''], []],
  ['done', 'isnull', true, [1, 3, 12]],
  ['done', 'notnull', undefined, [2]],
])('the condition %s %s %j finds the rows %j', (colName, ruleType, value, ids) => {
  expect(idsOf({ condition: [{ colName, ruleType, value }] })).toEqual(ids)
})

test('an unknown rule is refused, not ignored', () => {
  expect(() => idsOf({ condition: [{ colName: 'id', ruleType: 'gt', value: 1 }] })).toThrow('gt')
})

const likes = (value: string) =>
  ['name', 'kind'].map((colName): Condition => ({ colName, ruleType: '[like]', value }))

test.each<[string, Query, number[]]>([
  ['a tree of OR conditions', { relation_condition: { relation: 'OR', data: likes('其他') } }, [2]],
  [
    'a condition tree whose root has no relation',
    { relation_condition: { data: [{ relation: 'AND', data: likes('修') }] } },
    [],
  ],
  ['a list of example rows', { conditions: [{ id: 3 }, { id: '1', kind: '其他' }] }, [3]],
  ['two sort keys', { order: [{ colName: 'year', orderType: 'DESC' }, { colName: 'cost' }] }, [12, 3, 1, 2]],
  ['a sort by number', { orders: [{ colName: 'cost', orderType: 'desc' }] }, [12, 3, 2, 1]],
  ['page 2 of 2', { page: { pageNo: 2, rownumber: 3 } }, [12]],
  ['a page beyond the end', { page: { pageNo: 3, rownumber: 3 } }, []],
])('a read with %s returns the right rows', (_, query, ids) => {
  expect(idsOf(query)).toEqual(ids)
})

test('the total counts all matching rows, even if the page has none', () => {
  expect(page(rows, { page: { pageNo: 1, rownumber: 0 } })).toEqual({
    data: [],
    page: { pageNo: 1, rownumber: 0, total: 4 },
  })
})

test('a grouped read returns the group columns and the sums', () => {
  const group = [
    { colName: 'cost', type: 'sum' },
    { colName: 'year', type: 'by' },
  ]
  expect(page(rows, { group, colNames: ['*'] }).data).toEqual([
    { year: 2018, cost: 0.3 },
    { year: 2019, cost: 9 },
    { year: 2020, cost: 10 },
  ])
})

test.each<[Query, boolean]>([
  [{}, false],
  [{ condition: [{ colName: 'id', ruleType: 'eq', value: '' }] }, false],
  [{ condition: [{ colName: 'id', ruleType: 'eq', value: 0 }] }, true],
  [{ condition: [{ colName: 'done', ruleType: 'isnull' }] }, true],
  [{ conditions: [{ id: undefined }] }, false],
])('a write with %j has a condition: %s', (query, aimed) => {
  expect(isAimed(query)).toBe(aimed)
})
