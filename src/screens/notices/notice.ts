import { textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { beginningOf } from '../../ui/texts/beginning'

/** A notice as the signed-in user receives it. */
export type MyNotice = RowOf<'srv_mynotice_send'>

/** Removes the HTML tags from a title, because some senders paste formatted text. */
export function plainTitle({ title }: MyNotice): string {
  return textOf(title).replace(/<[^>]+>/g, '')
}

/** Returns the title for a list, cut to 25 characters. */
export function getContent(notice: MyNotice): string {
  const text = plainTitle(notice)
  return text.length > 25 ? `${beginningOf(text, 25)}...` : text
}
