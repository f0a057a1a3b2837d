import type { Api } from './api'
import { markOf } from './attempts'
import type { Entry } from './notebook'
import { desc, hasValue, isAnswered, textOf, type Query, type Response, type Row } from './records'

/**
 * What is known about an earlier write: its answer, or one made from what the server has stored; "absent" if it never
 * arrived; "unclear" if the server can't tell. Undefined if the search itself got no response.
 */
export type Finding<Answer = Response> = { answer: Answer } | 'absent' | 'unclear' | undefined

/** A write whose outcome the user has not seen yet, or the follow-up work of a write. */
export interface Attempt extends Entry {
  /** The hash of everything that the user has entered, made by `markOf`. */
  mark?: string
  /** The service that stores it. */
  table?: string
  /** The answer to a successful write, if it is kept for an identical one. */
  answer?: Response
}

/** The finding for a finished attempt: nothing is left to look for or to do. */
export const over: { answer: Response } = { answer: {} }

/**
 * An attempt that is looked for on the server. `isOfAnother` excludes rows that the server has named in the answer to
 * another write.
 */
export interface Lost extends Attempt {
  /** True on a later try. False right after the request was sent, when it may still arrive. */
  isRepeat: boolean
  isOfAnother(row: Row): boolean
}

/**
 * Finds out whether a write without a response has arrived. `isThere` decides by the rows that `query` finds, and
 * returns undefined if they can't tell. By default, any row means that the write has arrived.
 */
export async function findStored<Found extends Row>(
  api: Api,
  query: Query<Found>,
  isThere: (rows: Found[]) => boolean | undefined = (rows) => rows.length > 0,
): Promise<Finding> {
  if (!query.condition?.every(hasValue)) return 'unclear' // `select` sends nothing if a condition has no value
  const answer = await api.select(query)
  if (!isAnswered(answer)) return answer && 'unclear'
  const found = isThere(answer.data ?? [])
  if (found === undefined) return 'unclear'
  return found ? { answer: { state: 'SUCCESS', resultCode: 'SUCCESS' } } : 'absent'
}

/**
 * Looks for the row of a write without a response among the newest rows that `query` finds. Without `sent`,
 * compares them with the note of the write, which must come from `traceOf`.
 */
export async function findLost(api: Api, query: Query, lost: Lost, sent?: Row): Promise<Finding> {
  if (!query.condition?.every(hasValue)) return 'unclear' // as in `findStored`
  const newest = { order: [desc('create_time')], page: { pageNo: 1, rownumber: 10 } }
  const answer = await api.select({ ...query, ...newest })
  if (!isAnswered(answer)) return answer && 'unclear'
  const found = rowOfTrace(answer.data ?? [], sent ? traceOf(sent) : lost.note!, lost)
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
 * Finds the row of a write without a response among the user's newest rows. It must be both recent and equal. A row
 * that is only one of these makes the result "unclear": an equal row may come from an earlier write, and the server may
 * have stored the same data in another form.
 */
export const lostRow = (newest: Row[], sent: Row, lost: Lost): Finding<Row> =>
  rowOfTrace(newest, traceOf(sent), lost)

function rowOfTrace(newest: Row[], trace: Row, { at, isOfAnother }: Lost): Finding<Row> {
  const rows = newest.filter((row) => !isOfAnother(row))
  const found = rows.find((row) => isEqual(row, trace) && isRecent(row.create_time, at))
  if (found) return { answer: found }
  return rows.some((row) => isEqual(row, trace) || mayBeRecent(row, at)) ? 'unclear' : 'absent'
}

/** Accepts UTC times without a "Z" too. A row that is eight hours old may then seem recent. */
export const mayBeRecent = ({ create_time }: Row, at: number) => isRecent(create_time, at, 0)

/**
 * Returns hashes of the texts and numbers that were sent, by which their row is recognised. They are noted in place of the
 * texts, because the notebook outlasts a sign-out, and others may use the same browser. They hide what the user has written,
 * but not a short value such as "病假", which could be guessed.
 */
export function traceOf(sent: Row): Row {
  const columns = Object.keys(sent).filter((name) => isPlain(sent[name]))
  return Object.fromEntries(columns.map((name) => [name, traced(sent[name])]))
}

const traced = (value: unknown) => markOf(plain(value))

/** Compares only the columns that the row has, and that were sent with a text or a number. */
function isEqual(row: Row, trace: Row): boolean {
  const columns = Object.keys(trace).filter((name) => name in row)
  return columns.length > 0 && columns.every((name) => traced(row[name]) === trace[name])
}

const isPlain = (value: unknown) => textOf(value) !== '' && typeof value !== 'object'

/** "2024-05-01 08:00:00", "2024/05/01 08:00:00.0" and "2024-05-01T08:00" are equal, and so are "5" and "5.00". */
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

/** Servers may use the time zone of China, the phone's, or one of `others` (offsets in ms). A final "Z" means UTC. */
function isRecent(create_time: unknown, at: number, ...others: number[]): boolean {
  const text = textOf(create_time)
  const [year = 0, month = 1, ...rest] = digitsOfTime(text) ?? []
  if (!year) return false
  const time = Date.UTC(year, month - 1, ...rest)
  const zones = [8 * hour, -new Date(at).getTimezoneOffset() * minute, ...others]
  return (text.endsWith('Z') ? [0] : zones).some((zone) => Math.abs(time - zone - at) < slack)
}
