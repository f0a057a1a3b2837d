// What is due for the piano rooms. The server only records a booking and a pass; the rest is left to the phone. It is
// noted before the first of it is sent and struck out after the last, and the hub goes on with what stands there.
import { sameErrand } from '../../backend/attempts'
import { findStored } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import type { Entry } from '../../backend/notebook'
import { queue } from '../../backend/queue'
import {
  adding,
  changing,
  desc,
  eq,
  isAnswered,
  reading,
  textOf,
  type ConditionOf,
} from '../../backend/records'
import { write, type Desk } from '../../backend/writes'
import {
  applications,
  booked,
  decidedState,
  firstPage,
  free,
  hourOf,
  isDecided,
  keyOf,
  passed,
  read,
  unitDetails,
  units,
} from './piano'
import type { Use } from './tables'

/** An hour that somebody gets, at once or as soon as his application has passed. */
export interface DueHour {
  use: Use
  proc_instance_no?: unknown
}

const records = 'srv_tch_piano_room_use_record'
const due = 'piano hour '
const nameOf = ({ use }: DueHour) => due + hourOf(use)
const unfinished = '没有收到答复，回到琴房预定后会继续'

/** What was begun on a screen that has closed is done before the hub looks. */
export const inTurn = queue()

export const remember = ({ notebook }: Desk, hour: DueHour) => notebook.write(nameOf(hour), { ...hour })

/** Goes on where a missing answer or a restart has stopped. False when nothing was due. */
export async function workOff(app: Desk): Promise<boolean> {
  const entries = (await app.notebook.entries()).filter(({ what }) => what.startsWith(due))
  for (const entry of entries) await resume(app, entry)
  return entries.length > 0
}

async function resume(app: Desk, { what, at, note }: Entry): Promise<void> {
  const hour = note as DueHour
  const { proc_instance_no } = hour
  const mayArrive = Date.now() - at < sameErrand
  const state = proc_instance_no ? await decidedState(app, proc_instance_no) : passed
  if (state === passed) await carryOut(app, hour, resumeBooking(app, hour, mayArrive))
  else if (state || (state === '' && !mayArrive)) await app.notebook.strike(what)
}

/** Books the hour and, after a pass, rejects the other applications for it. */
export async function carryOut(app: Desk, hour: DueHour, isBooked = book(app, hour)): Promise<void> {
  const ends = await Promise.all([isBooked, !hour.proc_instance_no || rejectOthers(app, hour)])
  if (ends.every(Boolean)) await app.notebook.strike(nameOf(hour))
}

/** Takes the unit if it is still free, then writes the use record. False while an answer is missing. */
export async function book(
  app: Desk,
  hour: DueHour,
  unit: ConditionOf<typeof units>[] = unitOf(hour),
): Promise<boolean> {
  await remember(app, hour)
  const taken = { user_state: booked, apply_person: hour.use.person_no }
  const { isStored, answer } = await write(app, changing(units, [...unit, eq('user_state', free)], taken), {
    silenceTip: hour.proc_instance_no ? unfinished : undefined,
    wait: longPatience,
  })
  return isStored ? addRecord(app, hour) : !!answer
}

async function addRecord(app: Desk, { use, proc_instance_no }: DueHour): Promise<boolean> {
  const record = adding(records, [{ ...use, payment_state: '未支付' }])
  // It is looked for before it is sent again.
  const { isStored, answer } = await write(app, record, {
    silenceTip: unfinished,
    once: false,
    wait: longPatience,
  })
  if (isStored && !proc_instance_no) app.api.presentToast('预定琴房成功')
  return !!answer
}

async function resumeBooking(app: Desk, hour: DueHour, mayArrive: boolean): Promise<boolean> {
  const answer = await read(app.api, reading(unitDetails, unitOf(hour)))
  if (!isAnswered(answer)) return false
  const holder = textOf(answer.data?.[0]?.apply_person)
  // Who got no answer has perhaps chosen another hour since.
  if (!holder) return hour.proc_instance_no ? book(app, hour) : !mayArrive
  if (holder !== textOf(hour.use.person_no)) return true
  const record = await findStored(app.api, reading(records, keyOf(hour.use)))
  return record === 'absent' ? addRecord(app, hour) : !!record
}

async function rejectOthers(app: Desk, { use, proc_instance_no: winner }: DueHour): Promise<boolean> {
  const sameHour = (['today', 'pianoroom_no', 'use_begin', 'use_end'] as const).map((column) =>
    eq(column, use[column]),
  )
  const order = [desc('create_time')]
  const answer = await read(app.api, reading(applications, sameHour, { order, page: firstPage(1000) }))
  if (!isAnswered(answer)) return false
  const others = answer.data?.filter(
    (other) => other.proc_instance_no && other.proc_instance_no !== winner && !isDecided(other),
  )
  const ends = others?.map(async ({ proc_instance_no }) => {
    const data = { proc_result: 'reject', remark: '', file_no: '' }
    const rejection = { proc_instance_no, action_type: 'submit', queryMethod: 'approval', data }
    return (await write(app, rejection, { silenceTip: unfinished, wait: longPatience })).answer
  })
  return (await Promise.all(ends ?? [])).every(Boolean)
}

const unitOf = ({ use: { today, pianoroom_no, use_begin, use_end } }: DueHour) => [
  eq('use_date', today),
  eq('piano_no', pianoroom_no),
  eq('time_unit', `${use_begin}-${use_end}`),
]
