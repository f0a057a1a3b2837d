import { expect, it } from 'vitest'
import { meantBy } from './typed'

it.each([
  ['１２。５', 'decimal', '12.5'],
  ['12,5', 'decimal', '12.5'],
  ['12,000', 'decimal', '12,000'],
  ['1，2，3', 'decimal', '1,2,3'],
  ['6222 0212 3456 7890', 'numeric', '6222021234567890'],
  ['138 0013 8000', 'tel', '13800138000'],
  ['+86\u00a0138-0013-8000', 'tel', '13800138000'],
  ['\u202d13800138000\u202c', 'tel', '13800138000'], // as some address books copy it
  ['0571-88888888', 'tel', '0571-88888888'],
  ['13800138000 13900139000', 'tel', '13800138000 13900139000'],
  ['午饭，谢谢！', 'tel', '午饭，谢谢！'], // the remark of a transfer
  ['３ 号楼', 'text', '３ 号楼'],
])('"%s" with the keys "%s" becomes "%s"', (typed, keys, meant) => expect(meantBy(typed, keys)).toBe(meant))
