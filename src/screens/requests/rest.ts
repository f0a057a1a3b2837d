import { markOf, sameErrand, type Attempt } from '../../backend/attempts'
import { Batch } from '../../backend/Batch'
import { lostRow, type Finding, type Lost } from '../../backend/finding'
import { queue } from '../../backend/queue'
import {
  adding,
  changing,
  desc,
  eq,
  hasValue,
  isAnswered,
  reading,
  textOf,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import { anyTable } from '../../backend/tables'
import { write, type Desk, type Once } from '../../backend/writes'
import type { Expression, Scope } from '../../runtime'
import { replyWrites } from './replyWrites'

// A request reaches its leaders, and a reply settles its request, by writes of their own: each after the "SUCCESS" of
// the one before. What is due is noted on the phone, and the next list sends what an earlier form has left.

const requests = anyTable('srv_oa_consult_request_info')
const replies = anyTable('srv_oa_consult_reply_info')
const deliveries = anyTable('srv_send_info_to_user')

/** What is noted begins with one of these: a request or reply without an answer, and what follows a stored one. */
const first = 'to leaders: '
const rest = 'rest of '

const aDay = 24 * 60 * 60 * 1000
const unfinished = '还没有全部送达，打开请示列表时会继续发送'

/** What a form's "apply" does besides its own write. `about` has what finds the row, and what the others need. */
export function withRest(completeTip: string, about: Expression<Row, never>) {
  const once: Expression<Once, never> = (scope) => {
    const { app, fields } = scope.ctrl
    const note = about(scope)
    return {
      what: first + textOf(note.request_id),
      sent: markOf(fields.map(({ value }) => value)),
      note,
      isLasting: true,
      isUnique: !!note.request_id, // a leader answers a request once, an author may well have two
      isSeen: () => false, // until the rest is sent too, since whoever fills in the form anew means the same one
      find: (lost) => findFirst(app, lost),
    }
  }
  return {
    executor: { once },
    isStoredOnce: true, // a further tap only goes on with the rest
    then: async (scope: Scope<never> & { answer: Response }) => {
      const { ctrl, answer } = scope
      const id = answer.ids?.[0]?.id
      const send = async () => sendRest(ctrl.app, await expectRest(ctrl.app, about(scope), id))
      if (!(await ctrl.whileSending(inTurn(send)))) return
      ctrl.api.presentToast(completeTip)
      await ctrl.close()
    },
  } as const
}

/** For a list of requests: goes on with what an earlier form has left, and shows what came of it. */
export const sendsLeft: Expression<unknown, never> = async ({ ctrl }) => {
  const left = await sendLeft(ctrl.app)
  if (!left.some(({ isSent }) => isSent)) return
  ctrl.api.presentToast('上次没有完成的提交已经完成')
  if (!ctrl.isOver) await ctrl.refreshPage()
}

/** What an earlier form has left, and whether all of it is stored by now. */
function sendLeft(app: Desk): Promise<{ about: Row; isSent: boolean }[]> {
  return inTurn(async () => {
    const left = []
    for (const entry of await app.notebook.entries())
      if (entry.what.startsWith(first) && !(await isSettled(app, entry)))
        left.push({ about: entry.note!, isSent: false })
    for (const { what, note, at } of await app.notebook.entries()) {
      if (!what.startsWith(rest) || !note) continue
      left.push({ about: note.common, isSent: await sendRest(app, what, Date.now() - at > aDay) })
    }
    return left
  })
}

/** For a new reply: an earlier one of the same leader that was left half done comes first, and stands. */
export const earlierReply: Expression<Promise<string | undefined>, never> = async ({ ctrl, params }) => {
  if (ctrl.isFormLocked) return undefined // it is this one that goes on
  const left = await ctrl.whileSending(sendLeft(ctrl.app))
  const own = left.filter(({ about }) => about.user_number && about.request_id === params.id)
  if (!own.length) return undefined
  if (!own.every(({ isSent }) => isSent)) return '上次的批复还没有全部提交，请稍候再试'
  await ctrl.close()
  return '上次的批复已经提交成功，这次的内容没有提交'
}

/** A list may be read while a form that was left still sends. */
const inTurn = queue()

/** Whether it is known what became of a request or reply without an answer. */
async function isSettled(app: Desk, { what, sent, answer, at }: Attempt): Promise<boolean> {
  const find = async (lost: Lost) => {
    const found = await findFirst(app, lost)
    return found === 'unclear' ? 'absent' : found // whoever sends it again will be asked
  }
  const found = answer ? 'absent' : await app.attempts.resume(what, { sent, find })
  if (found === 'absent' && Date.now() - at > sameErrand) await app.notebook.strike(what)
  return !!found
}

async function findFirst(app: Desk, lost: Lost): Promise<Finding<Response>> {
  const { request_id, consult_name, reply_type_type: reply_type, leader_uid2 } = lost.note!
  const found = request_id
    ? await findAdded(app, replies, { request_id, reply_type, leader_uid2 }, lost)
    : await findAdded(app, requests, { consult_name }, lost, { condition: [], proc_data_type: 'mine' })
  if (typeof found === 'object') await expectRest(app, lost.note!, found.answer.ids![0]!.id)
  return found
}

async function findAdded(
  { api }: Desk,
  table: ReturnType<typeof anyTable>,
  sent: Row,
  lost: Lost,
  more?: Partial<Query>,
): Promise<Finding<Response>> {
  const same = Object.entries(sent)
    .map(([name, value]) => eq(name, value))
    .filter(hasValue)
  const newest = { order: [desc('create_time')], page: { pageNo: 1, rownumber: 10 } }
  const answer = await api.select({ ...reading(table, same, newest), ...more })
  if (!isAnswered(answer)) return answer && 'unclear'
  const found = lostRow(answer.data ?? [], sent, lost)
  return typeof found === 'object' ? { answer: { state: 'SUCCESS', ids: [{ id: found.answer.id }] } } : found
}

const nameOfRest = (about: Row, id: unknown) =>
  `${rest}${about.request_id ? 'reply' : 'request'} ${textOf(id)}`

/** Notes what has to follow a stored row, unless that was noted before. */
async function expectRest({ notebook }: Desk, about: Row, id: unknown): Promise<string> {
  const what = nameOfRest(about, id)
  const batch = new Batch(notebook, what)
  if (await batch.resume()) return what
  batch.common = { request_id: id, ...about }
  await batch.begin()
  return what
}

async function sendRest(app: Desk, what: string, isOld = false): Promise<boolean> {
  const batch = new Batch(app.notebook, what)
  await batch.resume()
  for (const query of writesAfter(batch.common)) {
    const name = `${query.serviceName} ${query.interfaceName}`
    const once = query.interfaceName === 'add' && {
      what: `${name} after ${what}`,
      silence: unfinished,
      find: (lost: Lost) => {
        const [{ request_id, reply_type, leader_uid }] = query.data as [Row]
        // Another leader may have forwarded the same request to the same one before.
        const create_user = batch.common.user_number
        const sent = reply_type ? { request_id, reply_type, leader_uid, create_user } : { request_id }
        return findAdded(app, anyTable(query.serviceName!), sent, lost)
      },
    }
    const send = async () => {
      const outcome = await write(app, query, { once, silenceTip: unfinished })
      // What a server still refuses after a day, it will refuse for ever. Silence says nothing.
      if (isOld && outcome.answer && !outcome.isStored) await app.notebook.strike(what)
      return outcome
    }
    if (!(await batch.take(name, send))) return false
  }
  const isBefore = ({ what: name, note, answer }: Attempt) =>
    name.startsWith(first) && !!answer && nameOfRest(note!, (answer as Response).ids?.[0]?.id) === what
  const before = await app.notebook.find(isBefore)
  if (before) await app.notebook.strike(before.what)
  // The name stays for a while: who had left before the answer may send the same again, and this must not repeat.
  await app.notebook.write(what, undefined, Date.now() + 2 * sameErrand)
  return true
}

const addition = (table: typeof replies, row: Row) => ({ ...adding(table, [row]), condition: [] })

function writesAfter(about: Row): Query[] {
  const { request_id, leader_uid, user_number } = about // nothing once all was sent
  if (!user_number) return leader_uid ? [addition(deliveries, { request_id, leader_uid })] : []
  const { applya, toUpdate, toUpdateuser } = replyWrites(request_id, about)
  const ownDelivery = [eq('request_id', request_id), eq('user_number', user_number)]
  return [
    ...(applya ? [addition(replies, applya)] : []),
    ...(toUpdate ? [changing(requests, [eq('id', request_id)], toUpdate)] : []),
    changing(anyTable('srv_sys_public_receive_user'), ownDelivery, toUpdateuser!),
  ]
}
