import { expect, it } from 'vitest'
import { fakeApp, rows } from '../testing/fakeApp'
import { messageFor } from './checks'
import { date, datetime, input, select, textarea } from './columns'
import { plainUpdate } from './kinds/records'
import type { Column } from './metadata'

const phone = input('电话', {
  required: true,
  pattern: { regex: '\\d{8}|1\\d{10}', words: '手机号码或固定电话' },
})
const place = input('位置', { required: true, maxlength: 3 })
const score = input('分数', {
  min: 0,
  max: 5,
  pattern: { regex: '[\\d.-]+', message: '请输入分数' },
  messages: { max: '最高分5分' },
})

it.each<[Column, unknown, string]>([
  [place, undefined, '位置必须输入'],
  [place, ' ', '位置必须输入'],
  [place, '3号楼', ''],
  [place, '3号楼东', '位置长度必须小于等于3'],
  [phone, '13800000001', ''],
  [phone, '138 00000001', '电话必须符合格式: 手机号码或固定电话'],
  [phone, 'x12345678', '电话必须符合格式: 手机号码或固定电话'], // the whole input has to match
  [score, '', ''], // only `required` applies to an empty input
  [score, '-1', '分数必须大于等于0'],
  [score, '0', ''],
  [score, '5', ''],
  [score, '6', '最高分5分'],
  [score, '好', '请输入分数'],
  [input('人数', { min: 1 }), 'abc', '人数必须大于等于1'],
  [input('人数', { max: 9 }), 'abc', '人数必须小于等于9'],
  [date('日期', { required: true }), null, '日期: 必须选择'],
  [select('类型', ['其他'], { required: true }), null, '类型: 必须选择'],
  [textarea('事由', { required: true }), '', '事由: 必须输入'],
  [input('备注', undefined, { star: true }), '', ''], // a star alone checks nothing
])('the field %j with the value %j has the error message "%s"', (column, value, message) => {
  expect(messageFor({ ...column, name: 'x', namePrefix: 'filters' }, value)).toBe(message)
})

const period = {
  begin: datetime('请假开始时间'),
  end: datetime('请假结束时间', undefined, { notBefore: 'begin' }),
}

it.each([
  ['2026-12-31 08:00:00', '2025-12-31 08:00:00', false],
  ['2026-12-31 08:01:00', '2026-12-31 08:00:00', false],
  ['2026-12-31 08:00:00', '2026-12-31 08:00:00', true],
  ['2026-12-31 08:00:00', '2026-12-31', true], // an end without a time stands for the whole day
  ['2026-12-31 08:00:00', '2026-12-31 00:00:00', true],
  ['2026-12-31 08:00:00', '2026-12-30', false],
  ['2026-12-31', '2026-12-31 08:00:00', true],
  ['20261231080000', '2026-12-30T08:00:00', false], // as other programs store them
  ['2026-9-30', '2026-10-01 08:00:00', true], // as users type them
  ['明天', '今天', true],
  ['2026-12-31 08:00:00', null, true],
  [null, '2026-12-31 08:00:00', true],
])('a form with a period from %j to %j is sent: %s', async (begin, end, isSent) => {
  const { open, written, toasts } = fakeApp({ answer: { srv_a_select: rows({ id: 1, begin, end }) } })
  const Form = plainUpdate({
    title: '',
    service: 'srv_a',
    columns: period,
    fields: ['begin', 'end'],
    save: '',
  })
  await (await open(Form, { id: 1 })).onActionClick('updated')
  expect(written('srv_a')).toHaveLength(isSent ? 1 : 0)
  expect(toasts.includes('请假开始时间不能大于请假结束时间')).toBe(!isSent)
})
