import { textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'

/** A notice as the signed-in user receives it. */
export type MyNotice = RowOf<'srv_mynotice_send'>

/** Some senders paste formatted titles. */
export function plainTitle({ title }: MyNotice): string {
  return textOf(title).replace(/<[^>]+>/g, '')
}

/** What a list shows of a title: 25 characters at most. */
export function getContent(notice: MyNotice): string {
  const text = plainTitle(notice)
  return text.length > 25 ? `${text.slice(0, 25)}...` : text
}
