import type { DictionaryCache } from '../backend/dictionary'
import type { Row } from '../backend/records'
import type { Look } from '../ui/Badge.vue'
import { wordFor } from './fields'
import type { Card, CardColumn, CardText, Columns, PlainBadge, RowView } from './metadata'

// What the cards of a list show: head: cut('fault_desc', 20), foot: [after('报修人 :', 'user_disp')].

export const after = <const Name extends string>(prefix: string, column: Name): CardColumn<Name> => ({
  column,
  prefix,
})

export const cut = <const Name extends string>(column: Name, length: number): CardColumn<Name> => ({
  column,
  cut: length,
})

/** A badge that looks the same whatever it says. */
export const plain = <const Name extends string>(column: Name): PlainBadge<Name> => ({
  column,
  isPlain: true,
})

export const rich = <const Name extends string>(column: Name): CardColumn<Name> => ({ column, isRich: true })

export function textOf(row: Row, shown: CardText, columns?: Columns, dictionary?: DictionaryCache): string {
  if (typeof shown === 'function') return String(shown(row) ?? '')
  const { column, prefix = '', cut: length } = typeof shown === 'string' ? { column: shown } : shown
  return prefix + String(wordFor(row[column], columns?.[column], dictionary) ?? '').slice(0, length)
}

export const isCard = (card: Card | RowView): card is Card => 'head' in card || 'lines' in card

export const isRich = (shown: CardText) => typeof shown === 'object' && !!shown.isRich

/** A process state in the colour that everybody knows it by. */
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
