import { expect, it } from 'vitest'
import { editions, fareTotals, tavroLimit } from './greenRules'
import { detailItems, isAnyLeftOut, listItems, optionidsOf } from './items'
import { slicesOf } from './pie'

// Each outcome is [ticked, counted].
it.each([
  [{ pay_status1: '已缴', is_select: '是' }, [false, true], [false, false]],
  [{ pay_status1: '未缴清', is_select: '是' }, [false, true], [false, true]],
  [{ pay_status1: '未缴', is_select: '是' }, [true, true], [true, true]],
  [{ is_select: '否', whether_cancel: '否' }, [false, true], [false, false]],
  [{ is_select: null, whether_cancel: null }, [false, false], [false, false]],
])('the item %o starts as %j in the fee list, and as %j in the fee detail', (row, ...outcomes) => {
  const items = [...listItems([row]), ...detailItems([row], undefined)]
  expect(items.map(({ checked, isCounted }) => [checked, isCounted])).toEqual(outcomes)
})

it.each([
  ['101', [1, 2, 4]],
  [undefined, [1, 4]],
])('the major %s is offered the items %j', (major_id, ids) => {
  const offers = [
    { id: 1, major_id: null },
    { id: 2, major_id: 101 },
    { id: 3, major_id: 102 },
    { id: 4, major_id: '' },
  ]
  expect(detailItems(offers, major_id).map(({ id }) => id)).toEqual(ids)
})

const ticked = { is_select: '是' }

it.each([
  [[], '', false],
  [
    [
      { id: 4, ...ticked },
      { id: 0, ...ticked },
      { id: 9, ...ticked },
    ],
    '4-9',
    false,
  ],
  [
    [
      { id: 4, ...ticked },
      { id: 5, pay_status1: '未缴清' },
    ],
    '4',
    true,
  ],
  [[{ id: 5, pay_status1: '已缴', pay_status: '已缴' }], '', false],
  [[{ id: 5, pay_status1: '已缴' }], '', true], // the warning depends only on `pay_status`
])('the items %j are paid with the ids "%s", with a warning: %s', (rows, optionids, isWarned) => {
  const items = detailItems(rows, undefined)
  expect([optionidsOf(items), isAnyLeftOut(items)]).toEqual([optionids, isWarned])
})

it.each([
  [{ to_pay_amount: '50.00', derate_amount: 25, actual_money: 25 }, '欠费金额:50.00', [0.5, 0.25, 0.25]],
  [{ to_pay_amount: -20, actual_money: 100 }, '欠费金额:-20', [0, 0, 1]],
  [{ to_pay_amount: '', derate_amount: null }, '欠费金额:0', [1 / 3, 1 / 3, 1 / 3]],
])('the pie for %o begins with "%s" and has the shares %j', (statics, name, shares) => {
  const slices = slicesOf(statics)
  expect([slices[0]!.name, slices.map(({ share }) => share)]).toEqual([name, shares])
})

it.each([
  ['11000', '2019-12-01 08:00:00', undefined],
  ['', '', undefined],
  ['很多', null, undefined],
  ['11000.01', '2019-12-02', '只允许最高缓交金额（含贷款）11000，如有特殊情况当天现场处理'],
  [100, '2019-12-02', '缓缴截止时间为2019年12月1日（最迟缓缴日期限制）'],
  [100, '2020-01-05', '缓缴截止时间为2019年12月1日（最迟缓缴日期限制）'],
])('at tavro, deferring %j yuan until %j gets the error %s', (deferred_amount, repayment_time, objection) => {
  expect(tavroLimit({ deferred_amount, repayment_time }, new Date(2019, 8, 1))).toBe(objection)
})

it.each([
  ['dresk', '6300.50'],
  ['pelmo', '6700.50'],
] as const)('%s sums tuition and accommodation to %s', (school, shouldAmount) => {
  const amounts = [
    ['学费', 100],
    ['学费', '5000.00'],
    ['住宿费', 1200.5],
    ['暑期住宿费', '400'],
    ['教材费', 300],
    [null, 1],
  ]
  const charges = amounts.map(([fin_name, charge_amount]) => ({ fin_name, charge_amount }))
  expect(fareTotals(charges, editions[school])).toEqual({ shouldAmount, teachAmount: '5000.00' })
})
