import type { Api } from './api'
import type { Entry } from './notebook'
import { desc, hasValue, isAnswered, textOf, type Query, type Response, type Row } from './records'

/**
 * What became of an earlier attempt: its answer, or what stands in for it; "absent" when it surely never arrived;
 * "unclear" when nothing can tell. Nothing when the question itself got no answer.
 */
export type Finding<Answer = Response> = { answer: Answer } | 'absent' | 'unclear' | undefined

/** A write whose outcome the user has not seen, or what has to follow one. */
export interface Attempt extends Entry {
  /** The mark of all that the user has entered. */
  mark?: string
  /** The service that keeps what is written. */
  table?: string
  /** A success that came when the user had left. */
  answer?: Response
}

/** Nothing is left to find or to do. */
export const over: { answer: Response } = { answer: {} }

/** An attempt that is looked for. A row that the school has named in the answer to another write is no sign of it. */
export interface Lost extends Attempt {
  /** Somebody comes back to it. Otherwise it has only just left, and may still arrive. */
  isRepeat: boolean
  isOfAnother(row: Row): boolean
}

/**
 * Whether a write without an answer has arrived. `isThere` tells it by the rows that were found, or gives nothing
 * when they can't tell; by default any row is a sign of it.
 */
export async function findStored<Found extends Row>(
  api: Api,
  query: Query<Found>,
  isThere: (rows: Found[]) => boolean | undefined = (rows) => rows.length > 0,
): Promise<Finding> {
  if (!query.condition?.every(hasValue)) return 'unclear' // without its key nothing is asked, and nothing found
  const answer = await api.select(query)
  if (!isAnswered(answer)) return answer && 'unclear'
  const found = isThere(answer.data ?? [])
  if (found === undefined) return 'unclear'
  return found ? { answer: { state: 'SUCCESS', resultCode: 'SUCCESS' } } : 'absent'
}

/** Looks for the row that a write without an answer has left, among the newest that `query` reads. */
export async function findLost(api: Api, query: Query, lost: Lost, sent: Row = lost.note!): Promise<Finding> {
  const newest = { order: [desc('create_time')], page: { pageNo: 1, rownumber: 10 } }
  const answer = await api.select({ ...query, ...newest })
  if (!isAnswered(answer)) return answer && 'unclear'
  const found = lostRow(answer.data ?? [], sent, lost)
  if (typeof found !== 'object') return found
  const { id, proc_instance_no, biz_no } = found.answer
  return {
    answer: { state: 'SUCCESS', resultMessage: '提交成功', ids: [{ id }], proc_instance_no, biz_no },
  }
}

const minute = 60 * 1000
/** Clocks differ by some minutes, and a slow server stores a row some time after it was sent. */
const slack = 10 * minute
const hour = 60 * minute

/**
 * Which of the user's newest rows is the one that a write without an answer has left. It must be both recent and
 * equal: an equal row may be an earlier one, and a recent one may hold what was sent in other words.
 */
export function lostRow(newest: Row[], sent: Row, { at, isOfAnother }: Lost): Finding<Row> {
  const rows = newest.filter((row) => !isOfAnother(row))
  const found = rows.find((row) => isEqual(row, sent) && isRecent(row.create_time, at))
  if (found) return { answer: found }
  return rows.some((row) => isEqual(row, sent) || mayBeRecent(row, at)) ? 'unclear' : 'absent'
}

/** The clock may also be that of UTC, by which a row of eight hours ago looks recent too. */
export const mayBeRecent = ({ create_time }: Row, at: number) => isRecent(create_time, at, 0)

/** Only what was typed and comes back in its column can be compared. */
function isEqual(row: Row, sent: Row): boolean {
  const columns = Object.keys(sent).filter((name) => name in row && isPlain(sent[name]))
  return columns.length > 0 && columns.every((name) => plain(row[name]) === plain(sent[name]))
}

const isPlain = (value: unknown) => textOf(value) !== '' && typeof value !== 'object'

/** "2024-05-01 08:00:00", "2024/05/01 08:00:00.0" and "2024-05-01T08:00" are one time, "5" and 5.00 one number. */
function plain(value: unknown): string {
  const text = textOf(value).trim()
  const time = digitsOfTime(text)
  if (time) return time.join('-')
  return text && Number.isFinite(Number(text)) ? String(Number(text)) : text.replace(/\s+/g, ' ')
}

function digitsOfTime(text: string): number[] | undefined {
  const parts = /^(\d{4})[-/]?(\d{2})[-/]?(\d{2})(?:[T ]?(\d{2}):?(\d{2})(?::?(\d{2}))?)?(?:\.\d+)?Z?$/.exec(
    text,
  )
  return parts?.slice(1).map((part) => Number(part ?? 0))
}

/** The server writes the clock time of China or of the phone's zone, or perhaps of `others`. Only "Z" says which. */
function isRecent(create_time: unknown, at: number, ...others: number[]): boolean {
  const text = textOf(create_time)
  const [year = 0, month = 1, ...rest] = digitsOfTime(text) ?? []
  if (!year) return false
  const time = Date.UTC(year, month - 1, ...rest)
  const zones = [8 * hour, -new Date(at).getTimezoneOffset() * minute, ...others]
  return (text.endsWith('Z') ? [0] : zones).some((zone) => Math.abs(time - zone - at) < slack)
}
