import type { DictionaryCache } from '../backend/dictionary'
import type { Row } from '../backend/records'
import type { Look } from '../ui/texts/Badge.vue'
import { inOneRun } from '../ui/texts/markup'
import type { Card, CardColumn, CardText, Columns, View } from './metadata'
import { orElse } from './slips'
import { wordFor } from './words'

// What the cards of a list show: head: cut('fault_desc', 20), foot: [after('报修人 :', 'user_disp')].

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

/** A badge that looks the same whatever it says. */
export const plain = <const Name extends string>(column: Name) => ({ column, isPlain: true }) as const

export function cardText(row: Row, shown: CardText, columns?: Columns, dictionary?: DictionaryCache): string {
  if (typeof shown === 'function') return inOneRun(orElse('', () => String(shown(withoutNulls(row)) ?? '')))
  const { column, prefix = '', cut: length } = typeof shown === 'string' ? { column: shown } : shown
  const word = wordFor(row[column], columns?.[column]?.options, dictionary)
  return prefix + inOneRun(String(word ?? '')).slice(0, length)
}

/** So that a card's function can put columns together without spelling "null" or "undefined". */
const withoutNulls = (row: Row): Row => new Proxy(row, { get: (_, column: string) => row[column] ?? '' })

export const isCard = (card: Card | View): card is Card =>
  ['head', 'second', 'lines'].some((part) => part in card)

/** What is closed at present has a grey one. */
export const plainLook = (state: unknown): Look =>
  ['停止', '歇业', '打烊'].includes(String(state)) ? 'closed' : 'plain'

/** The colour of a process state. */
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
