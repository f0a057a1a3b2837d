import { textOf } from '../../backend/records'
import { usersOf } from '../../backend/userList'
import { partsOf } from '../../ui/dates/dateText'

// Formats a document's columns for the official paper.

/** Returns the issuing offices for the red header, which has room for four. */
export function handoffice(post_office: unknown): { name: string }[] {
  const offices = textOf(post_office)
  return offices ? offices.split('/', 4).map((name) => ({ name })) : []
}

/** Formats the sending time as "2019年5月1日", or today's date if it is empty. Returns a text without a date unchanged. */
export function handdate(send_time: unknown, today = new Date()): string {
  const [year, month, day] = send_time
    ? (partsOf(send_time) ?? [])
    : [today.getFullYear(), today.getMonth() + 1, today.getDate()]
  return year ? `${year}年${month}月${day}日` : textOf(send_time)
}

/** Returns the names of a user list, each followed by a space. At some schools users type the recipients instead. */
export function handpeople(recipients: unknown): string {
  const text = textOf(recipients)
  const names = usersOf(text).map(({ user_disp }) => `${textOf(user_disp)} `)
  const isUserList = names.length > 0 || /^\s*\{\s*"data"\s*:\s*\[\s*\]/.test(text)
  return isUserList ? names.join('') : text
}
