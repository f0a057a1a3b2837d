// What is due for the piano rooms. The server only records a booking and a pass; the rest is left to the phone. It is
// noted before the first of it is sent and struck out after the last, and the hub goes on with what stands there.
import { sameErrand } from '../../backend/attempts'
import { findStored, over, type Finding } from '../../backend/finding'
import { queue } from '../../backend/queue'
import { adding, changing, desc, eq, isAnswered, reading, textOf } from '../../backend/records'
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
  /** The `id` of its row, by which it is booked at once. */
  unit?: unknown
  proc_instance_no?: unknown
}

const records = 'srv_tch_piano_room_use_record'
const due = 'piano hour '
const nameOf = ({ use }: DueHour) => due + hourOf(use)
const unfinished = '没有收到答复，回到琴房预定后会继续'

/** What was begun on a screen that has closed is done before the hub looks. */
export const inTurn = queue()

/** Notes an hour that an application gets if it passes. */
export const expectHour = ({ notebook }: Desk, hour: DueHour) =>
  notebook.put({ what: nameOf(hour), note: { ...hour } })

/** Books the hour, and after a pass rejects the other applications for it. */
export async function takeHour(app: Desk, hour: DueHour) {
  await app.attempts.begin({ what: nameOf(hour), note: { ...hour } }, () =>
    settle(app, hour, book(app, hour)),
  )
}

/** Goes on where a missing answer or a restart has stopped. */
export const resumeHours = (app: Desk) =>
  app.attempts.resume(
    ({ what }) => what.startsWith(due),
    async ({ at, note }) => {
      const hour = note as DueHour
      const { proc_instance_no } = hour
      const mayArrive = Date.now() - at < sameErrand
      const state = proc_instance_no ? await decidedState(app, proc_instance_no) : passed
      if (state === passed) return settle(app, hour, resumeBooking(app, hour, mayArrive))
      return state || (state === '' && !mayArrive) ? over : undefined
    },
  )

/** Rejects the other applications for the hour meanwhile. It is over when all is stored. */
async function settle(app: Desk, hour: DueHour, isBooked: Promise<boolean>): Promise<Finding> {
  const ends = await Promise.all([isBooked, !hour.proc_instance_no || rejectOthers(app, hour)])
  return ends.every(Boolean) ? over : undefined
}

/** Takes the unit if it is still free, then writes the use record. False while an answer is missing. */
async function book(app: Desk, hour: DueHour): Promise<boolean> {
  const unit = hour.proc_instance_no ? unitOf(hour) : [eq('id', hour.unit)]
  const taken = { user_state: booked, apply_person: hour.use.person_no }
  const { isStored, answer } = await write(app, changing(units, [...unit, eq('user_state', free)], taken), {
    silenceTip: hour.proc_instance_no ? unfinished : undefined,
  })
  const holder = answer && (await holderOf(app, hour))
  // A server may say "SUCCESS" of a change that has found no free hour.
  if (isStored && holder && holder !== textOf(hour.use.person_no)) app.api.presentToast('该时段已被预定')
  else if (isStored) return addRecord(app, hour)
  return !!answer && isRecorded(app, hour, holder) // an earlier try may have taken it
}

async function addRecord(app: Desk, { use, proc_instance_no }: DueHour): Promise<boolean> {
  const record = adding(records, [{ ...use, payment_state: '未支付' }])
  // It is looked for before it is sent again.
  const { isStored, answer } = await write(app, record, { silenceTip: unfinished, once: false })
  if (isStored && !proc_instance_no) app.api.presentToast('预定琴房成功')
  return !!answer
}

async function resumeBooking(app: Desk, hour: DueHour, mayArrive: boolean): Promise<boolean> {
  const holder = await holderOf(app, hour)
  // Who got no answer has perhaps chosen another hour since.
  if (holder === '') return hour.proc_instance_no ? book(app, hour) : !mayArrive
  return isRecorded(app, hour, holder)
}

/** Whether nothing is left to record: an hour that is his gets its one record. */
async function isRecorded(app: Desk, hour: DueHour, holder: string | undefined): Promise<boolean> {
  if (holder !== textOf(hour.use.person_no)) return holder !== undefined
  const record = await findStored(app.api, reading(records, keyOf(hour.use)))
  return record === 'absent' ? addRecord(app, hour) : !!record
}

/** Who has the hour, if anybody; nothing without an answer. Asked in silence: the booking itself may be fine. */
async function holderOf({ api }: Desk, hour: DueHour): Promise<string | undefined> {
  const answer = await api.select(reading(unitDetails, unitOf(hour)))
  if (!isAnswered(answer)) return undefined
  const [unit] = answer.data ?? []
  return unit?.user_state === free ? '' : textOf(unit?.apply_person) // who gave it back may still stand there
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
    return (await write(app, rejection, { silenceTip: unfinished })).answer
  })
  return (await Promise.all(ends ?? [])).every(Boolean)
}

const unitOf = ({ use: { today, pianoroom_no, use_begin, use_end } }: DueHour) => [
  eq('use_date', today),
  eq('piano_no', pianoroom_no),
  eq('time_unit', `${use_begin}-${use_end}`),
]
