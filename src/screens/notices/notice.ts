import { textOf, type Row } from '../../backend/records'

/** A notice as the signed-in user receives it. */
export interface MyNotice extends Row {
  id: string | number
  /** May hold markup. */
  title?: string
  notice_content?: string
  /** Who sent it. */
  user_disp?: string
  sen_time?: string
  info_status?: '已读' | string
  is_receipt?: '需要' | string
  biz_status?: '已签收' | string
  /** The `file_no` of its attachments. */
  file_url?: string
}

/** Some senders paste formatted titles. */
export function plainTitle({ title }: Row): string {
  return textOf(title).replace(/<[^>]+>/g, '')
}

/** What a list shows of a title: 25 characters at most. */
export function getContent(notice: MyNotice): string {
  const text = plainTitle(notice)
  return text.length > 25 ? `${text.slice(0, 25)}...` : text
}
