import { markOf, sameErrand } from '../../backend/attempts'
import { Batch } from '../../backend/Batch'
import { findLost, findStored, type Finding, type Lost } from '../../backend/finding'
import {
  adding,
  changing,
  eq,
  hasValue,
  reading,
  textOf,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import { anyTable } from '../../backend/tables'
import { write, type Desk, type Once, type Outcome } from '../../backend/writes'
import type { Expression, Scope } from '../../runtime'
import { replyWrites } from './replyWrites'

// A request and a reply need follow-up writes: a request must be delivered to its leaders, and a reply must update its
// request. Each write is sent after the "SUCCESS" of the one before. They are noted on the phone until the last one is
// stored, and the next list of requests resumes them.

const requests = anyTable('srv_oa_consult_request_info')
const replies = anyTable('srv_oa_consult_reply_info')
const deliveries = anyTable('srv_send_info_to_user')

const due = 'to leaders: '
const aDay = 24 * 60 * 60 * 1000
const unfinished = '还没有全部送达，打开请示列表时会继续发送'

/** Adds the follow-up writes to a form's "apply". `about` returns the values that these writes and `find` need. */
export function withFollowUp(completeTip: string, about: Expression<Row, never>) {
  const once = (scope: Scope<never>) => {
    const { app, fields } = scope.ctrl
    const note = about(scope)
    const entered = fields.map(({ value }) => value)
    // A reply is identified by its request, since a leader replies only once; a new request by what was entered.
    const what = due + textOf(note.request_id ?? markOf(entered))
    return { what, entered, note, find: (lost: Lost) => findFirst(app, lost) }
  }
  return {
    executor: { once },
    isStoredOnce: true, // another tap only continues with the follow-up writes
    then: async (scope: Scope<never> & { answer: Response }) => {
      const { ctrl, answer } = scope
      const first = once(scope)
      const note = { ...(answer.data?.[0] ?? first.note), id: answer.ids?.[0]?.id }
      const work = ctrl.app.attempts.begin({ ...first, note }, (lost) => goOn(ctrl.app, lost))
      if (typeof (await ctrl.whileSending(work)) !== 'object') return
      ctrl.api.presentToast(completeTip)
      await ctrl.close()
    },
  } as const
}

/** For lists of requests: finishes the follow-up writes of earlier forms, and tells the user if that succeeds. */
export const resumeFollowUps: Expression<unknown, never> = async ({ ctrl }) => {
  const ends = await ctrl.app.attempts.resume(
    ({ what }) => what.startsWith(due),
    (lost) => goOn(ctrl.app, lost),
  )
  if (!ends.some(({ found }) => typeof found === 'object')) return
  ctrl.api.presentToast('上次没有完成的提交已经完成')
  if (!ctrl.isOver) await ctrl.refreshPage()
}

/** Sends the follow-up writes if the request or reply itself is stored. */
async function goOn(app: Desk, lost: Lost): Promise<Finding> {
  const first = await findFirst(app, lost)
  return typeof first === 'object' ? sendFollowUp(app, lost.note!, first, Date.now() - lost.at > aDay) : first
}

async function findFirst(app: Desk, lost: Lost): Promise<Finding> {
  const { id, request_id, consult_name, reply_type_type: reply_type, leader_uid2 } = lost.note!
  const own = reading(requests, [], { proc_data_type: 'mine' })
  const found: Finding = id
    ? { answer: { state: 'SUCCESS', ids: [{ id }] } }
    : request_id
      ? await findReply(app, { request_id, reply_type, leader_uid2 }, lost)
      : await findLost(app.api, own, { ...lost, note: { consult_name } }) // a hash, from `traceOf`
  // The follow-up writes must match the stored row, even if the form was changed since.
  return typeof found === 'object' ? { answer: { ...found.answer, data: [lost.note!] } } : found
}

const findReply = ({ api }: Desk, sent: Row, lost: Lost) =>
  findLost(api, reading(replies, sameAs(sent)), lost, sent)

const sameAs = (sent: Row) =>
  Object.entries(sent)
    .map(([name, value]) => eq(name, value))
    .filter(hasValue)

/** Sends each follow-up write once. Resolves to the response of the `first` write when all are stored. */
async function sendFollowUp(
  app: Desk,
  about: Row,
  first: { answer: Response },
  isOld: boolean,
): Promise<Finding> {
  const id = first.answer.ids?.[0]?.id
  const what = `after ${about.request_id ? 'reply' : 'request'} ${textOf(id)}`
  const batch = new Batch(app.notebook, what)
  await batch.resume()
  for (const query of followUpOf({ request_id: id, ...about })) {
    const name = `${query.serviceName} ${query.interfaceName}`
    const own = `${name} ${what}`
    const find = (lost: Lost) => {
      const [{ request_id, reply_type, leader_uid }] = query.data as [Row]
      // Another leader may have forwarded the same request to the same person, so the author must match too.
      const create_user = about.user_number
      const sent = reply_type ? { request_id, reply_type, leader_uid, create_user } : { request_id }
      const stored = reading(anyTable(query.serviceName!), sameAs(sent))
      // The user may have forwarded the request to the same person before. Only a row that is newer than this reply
      // counts.
      const isIt = (row: Row) => !lost.isOfAnother(row) && !(reply_type && Number(row.id) < Number(id))
      return findStored(app.api, stored, (rows) => rows.some(isIt))
    }
    const once: Once | false = query.interfaceName === 'add' && { what: own, find, inSilence: true }
    let end: Outcome | undefined
    const send = async () => (end = await write(app, query, { once, silenceTip: unfinished }))
    if (await batch.take(name, send)) continue
    // If the server still refuses the write after a day, it is given up. Without a response, it is tried again.
    return isOld && end?.answer ? 'unclear' : undefined
  }
  // Keeps the list of finished writes for a while: if the user left before the response and submits the form again,
  // these writes must not be repeated.
  await app.notebook.put({ what, until: Date.now() + 2 * sameErrand, note: { done: batch.done } })
  return first
}

const addition = (table: typeof replies, row: Row) => ({ ...adding(table, [row]), condition: [] })

function followUpOf(about: Row): Query[] {
  const { request_id, leader_uid, user_number } = about
  if (!user_number) return leader_uid ? [addition(deliveries, { request_id, leader_uid })] : []
  const { applya, toUpdate, toUpdateuser } = replyWrites(request_id, about)
  const ownDelivery = [eq('request_id', request_id), eq('user_number', user_number)]
  return [
    ...(applya ? [addition(replies, applya)] : []),
    ...(toUpdate ? [changing(requests, [eq('id', request_id)], toUpdate)] : []),
    ...(toUpdateuser ? [changing(anyTable('srv_sys_public_receive_user'), ownDelivery, toUpdateuser)] : []),
  ]
}
