import { expect, it } from 'vitest'
import { meantBy } from './typed'

it.each([
  ['１２。５', 'decimal', '12.5'],
  ['12,5', 'decimal', '12.5'],
  ['6222 0212 3456 7890', 'numeric', '6222021234567890'],
  ['138 0013 8000', 'tel', '13800138000'],
  ['+86\u00a0138-0013-8000', 'tel', '13800138000'],
  ['\u202d13800138000\u202c', 'tel', '13800138000'], // as some address books copy it
])('"%s" with the keys "%s" becomes "%s"', (typed, keys, meant) => expect(meantBy(typed, keys)).toBe(meant))

it.each([
  ['12,000', 'decimal'],
  ['1，2', 'decimal'], // a list: no keyboard writes a decimal comma like this
  ['1 2 3', 'decimal'],
  ['约 20 人，含司机', 'decimal'],
  ['0571-88888888', 'tel'],
  ['13800138000 13900139000', 'tel'],
  ['13800138000-1', 'tel'],
  ['1-212-555-0123', 'tel'], // abroad
  ['午饭，谢谢！', 'tel'], // the remark of a transfer
  ['３ 号楼', 'text'],
])('"%s" with the keys "%s" stays as typed', (typed, keys) => expect(meantBy(typed, keys)).toBe(typed))
