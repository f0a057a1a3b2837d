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

// A request reaches its leaders, and a reply settles its request, by further writes: each after the "SUCCESS" of the
// one before. From the first to the last of them it stands noted on the phone, and the next list goes on with it.

const requests = anyTable('srv_oa_consult_request_info')
const replies = anyTable('srv_oa_consult_reply_info')
const deliveries = anyTable('srv_send_info_to_user')

const due = 'to leaders: '
const aDay = 24 * 60 * 60 * 1000
const unfinished = '还没有全部送达，打开请示列表时会继续发送'

/** What a form's "apply" does besides its own write. `about` has what finds the row, and what the others need. */
export function withFollowUp(completeTip: string, about: Expression<Row, never>) {
  const once = (scope: Scope<never>) => {
    const { app, fields } = scope.ctrl
    const note = about(scope)
    const entered = fields.map(({ value }) => value)
    // A leader answers a request once, an author may well have two.
    const what = due + textOf(note.request_id ?? markOf(entered))
    return { what, entered, note, find: (lost: Lost) => findFirst(app, lost) }
  }
  return {
    executor: { once },
    isStoredOnce: true, // a further tap only goes on with what follows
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

/** For a list of requests: shows what came of those that an earlier form has left. */
export const resumeFollowUps: Expression<unknown, never> = async ({ ctrl }) => {
  const ends = await ctrl.app.attempts.resume(
    ({ what }) => what.startsWith(due),
    (lost) => goOn(ctrl.app, lost),
  )
  if (!ends.some(({ found }) => typeof found === 'object')) return
  ctrl.api.presentToast('上次没有完成的提交已经完成')
  if (!ctrl.isOver) await ctrl.refreshPage()
}

/** Sends what has to follow a request or reply, once that is known to be stored. */
async function goOn(app: Desk, lost: Lost): Promise<Finding> {
  const first = await findFirst(app, lost)
  return typeof first === 'object' ? sendFollowUp(app, lost.note!, first, Date.now() - lost.at > aDay) : first
}

async function findFirst(app: Desk, lost: Lost): Promise<Finding> {
  const { id, request_id, consult_name, reply_type_type: reply_type, leader_uid2 } = lost.note!
  const found: Finding = id
    ? { answer: { state: 'SUCCESS', ids: [{ id }] } }
    : request_id
      ? await findAdded(app, replies, { request_id, reply_type, leader_uid2 }, lost)
      : await findAdded(app, requests, { consult_name }, lost, { condition: [], proc_data_type: 'mine' })
  // What follows must fit what is stored, whatever the form says by now.
  return typeof found === 'object' ? { answer: { ...found.answer, data: [lost.note!] } } : found
}

async function findAdded(
  { api }: Desk,
  table: ReturnType<typeof anyTable>,
  sent: Row,
  lost: Lost,
  more?: Partial<Query>,
): Promise<Finding> {
  return findLost(api, { ...reading(table, sameAs(sent)), ...more }, lost, sent)
}

const sameAs = (sent: Row) =>
  Object.entries(sent)
    .map(([name, value]) => eq(name, value))
    .filter(hasValue)

/** Sends what has to follow the `first` write, each of it once. Gives that one's answer when all of it is stored. */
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
      // Another leader may have forwarded the same request to the same one before.
      const create_user = about.user_number
      const sent = reply_type ? { request_id, reply_type, leader_uid, create_user } : { request_id }
      const stored = reading(anyTable(query.serviceName!), sameAs(sent))
      // He may have forwarded it to the same one before; this row is younger than his own reply.
      const isIt = (row: Row) => !lost.isOfAnother(row) && !(reply_type && Number(row.id) < Number(id))
      return findStored(app.api, stored, (rows) => rows.some(isIt))
    }
    const once: Once | false = query.interfaceName === 'add' && { what: own, find, inSilence: true }
    let end: Outcome | undefined
    const send = async () => (end = await write(app, query, { once, silenceTip: unfinished }))
    if (await batch.take(name, send)) continue
    // What a server still refuses after a day, it will refuse for ever. Silence says nothing.
    return isOld && end?.answer ? 'unclear' : undefined
  }
  // Who had left before the answer came may only now hear of it, and this must not repeat.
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
    changing(anyTable('srv_sys_public_receive_user'), ownDelivery, toUpdateuser!),
  ]
}
