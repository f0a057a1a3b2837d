import type { DictionaryCache } from '../backend/dictionary'
import { isEmpty, type Row } from '../backend/records'
import type { Look } from '../ui/texts/Badge.vue'
import { beginningOf } from '../ui/texts/beginning'
import { inOneRun } from '../ui/texts/markup'
import type { Card, CardColumn, CardText, Columns, View } from './metadata'
import { orElse } from './slips'
import { wordFor } from './words'

// Functions for the texts on a list's cards: head: cut('fault_desc', 20), foot: [after('报修人 :', 'user_disp')].

export const after = <const Name extends string>(
  prefix: string,
  column: Name | CardColumn<Name>,
): CardColumn<Name> => ({
  ...(typeof column === 'string' ? { column } : column),
  prefix,
})

export const cut = <const Name extends string>(column: Name, length: number): CardColumn<Name> => ({
  column,
  cut: length,
})

/** A badge for a column that is not a process state. */
export const plain = <const Name extends string>(column: Name) => ({ column, isPlain: true }) as const

export function cardText(row: Row, shown: CardText, columns?: Columns, dictionary?: DictionaryCache): string {
  if (typeof shown === 'function') return inOneRun(orElse('', () => String(shown(withoutNulls(row)) ?? '')))
  const { column, prefix = '', cut: length } = typeof shown === 'string' ? { column: shown } : shown
  if (prefix && isEmpty(row[column])) return `${prefix}无` // as on the record's own screen
  const word = wordFor(row[column], columns?.[column]?.options, dictionary)
  return prefix + beginningOf(inOneRun(String(word ?? '')), length)
}

/** Returns the row with "" for missing values, so that a card's function can join texts without "null" in them. */
const withoutNulls = (row: Row): Row => new Proxy(row, { get: (_, column: string) => row[column] ?? '' })

export const isCard = (card: Card | View): card is Card =>
  ['head', 'second', 'lines'].some((part) => part in card)

/** Returns the badge colour of a value that is not a process state: grey if it means "closed". */
export const plainLook = (state: unknown): Look =>
  ['停止', '歇业', '打烊'].includes(String(state)) ? 'closed' : 'plain'

/** Returns the badge colour of a process state. */
export function badgeOf(proc_state: unknown): Look {
  switch (proc_state) {
    case '完成':
      return 'success'
    case '拒绝':
      return 'reject'
    case '待提交':
    case '草稿':
      return 'init'
    default:
      return 'default'
  }
}
