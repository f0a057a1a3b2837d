import { expect, it } from 'vitest'
import { after, cardText } from './cards'
import { select } from './columns'

it.each([
  ['无', { type: null }],
  ['无', { type: '' }],
  ['0', { type: 0 }],
  ['', { type: 'T1' }, { type: select('类型', 'a list of a dictionary that is still being read') }],
])('puts "%s" behind a label for %j', (text, row, columns?) => {
  expect(cardText(row, after('类型:', 'type'), columns)).toBe(`类型:${text}`)
})
