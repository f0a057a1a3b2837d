// Carries out bookings and approvals of piano rooms. The phone must send the writes that follow: after a booking, the
// use record; after an approval, also the booking itself, and the rejection of the other applications for the hour.
// Until all have a response, the hour stays in the notebook, the log of pending writes, and the hub resumes it.
import { sameErrand } from '../../backend/attempts'
import { findStored, over, type Finding } from '../../backend/finding'
import { queue } from '../../backend/queue'
import { adding, changing, desc, eq, isAnswered, isSameText, reading, textOf } from '../../backend/records'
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

/** An hour that a user gets, either at once or after an application was approved. */
export interface DueHour {
  use: Use
  /** The `id` of the hour's row, if it is booked at once. */
  unit?: unknown
  proc_instance_no?: unknown
}

const records = 'srv_tch_piano_room_use_record'
const due = 'piano hour '
const nameOf = ({ use }: DueHour) => due + hourOf(use)
const unfinished = '没有收到答复，回到琴房预定后会继续'

/** Runs functions one after another: the hub reads its lists only after the booking of a closed form is done. */
export const inTurn = queue()

/** Notes, before an approval is sent, that the hour must be booked if it succeeds. */
export const expectHour = ({ notebook }: Desk, hour: DueHour) =>
  notebook.put({ what: nameOf(hour), note: { ...hour } })

/** Books an approved hour, unless the hub has done so since the approver left. */
export async function takeExpected(app: Desk, hour: DueHour) {
  if (await app.notebook.find(nameOf(hour))) await takeHour(app, hour)
}

/** Books the hour. After an approval, also rejects the other applications for it. */
export async function takeHour(app: Desk, hour: DueHour) {
  await app.attempts.begin({ what: nameOf(hour), note: { ...hour } }, () =>
    settle(app, hour, book(app, hour)),
  )
}

/** Finishes bookings and approvals that a missing response or a restart has interrupted. */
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

/** Waits for the booking, and rejects the other applications at the same time. Done when all have a response. */
async function settle(app: Desk, hour: DueHour, isBooked: Promise<boolean>): Promise<Finding> {
  const ends = await Promise.all([isBooked, !hour.proc_instance_no || rejectOthers(app, hour)])
  return ends.every(Boolean) ? over : undefined
}

/** Books the hour if it is still free, then adds the use record. Resolves to false if a response is missing. */
async function book(app: Desk, hour: DueHour): Promise<boolean> {
  const unit = hour.proc_instance_no ? unitOf(hour) : [eq('id', hour.unit)]
  const taken = { user_state: booked, apply_person: hour.use.person_no }
  const { isStored, answer } = await write(app, changing(units, [...unit, eq('user_state', free)], taken), {
    silenceTip: hour.proc_instance_no ? unfinished : undefined,
  })
  const holder = answer && (await holderOf(app, hour))
  // A server may answer "SUCCESS" although the hour was no longer free and nothing was changed.
  if (isStored && holder && holder !== textOf(hour.use.person_no)) app.api.presentToast('该时段已被预定')
  else if (isStored) return addRecord(app, hour)
  return !!answer && isRecorded(app, hour, holder) // an earlier attempt may have booked it
}

async function addRecord(app: Desk, { use, proc_instance_no }: DueHour): Promise<boolean> {
  const record = adding(records, [{ ...use, payment_state: '未支付' }])
  // `once` isn't needed, because `isRecorded` looks for the record before it is sent again.
  const { isStored, answer } = await write(app, record, { silenceTip: unfinished, once: false })
  if (isStored && !proc_instance_no) app.api.presentToast('预定琴房成功')
  return !!answer
}

async function resumeBooking(app: Desk, hour: DueHour, mayArrive: boolean): Promise<boolean> {
  const holder = await holderOf(app, hour)
  // Without an approval, the hour isn't booked again: the user may have chosen another one since.
  if (holder === '') return hour.proc_instance_no ? book(app, hour) : !mayArrive
  return isRecorded(app, hour, holder)
}

/** Adds the use record if it is missing and the user has the hour. Resolves to true if nothing is left to do. */
async function isRecorded(app: Desk, hour: DueHour, holder: string | undefined): Promise<boolean> {
  if (holder !== textOf(hour.use.person_no)) return holder !== undefined
  const record = await findStored(app.api, reading(records, keyOf(hour.use)))
  return record === 'absent' ? addRecord(app, hour) : !!record
}

/**
 * Resolves to the user who has the hour, to "" if it is free, or to undefined without a response. Shows no toast,
 * because the booking itself may have succeeded.
 */
async function holderOf({ api }: Desk, hour: DueHour): Promise<string | undefined> {
  const answer = await api.select(reading(unitDetails, unitOf(hour)))
  if (!isAnswered(answer)) return undefined
  const [unit] = answer.data ?? []
  return unit?.user_state === free ? '' : textOf(unit?.apply_person) // a free hour may still name its last user
}

async function rejectOthers(app: Desk, { use, proc_instance_no: winner }: DueHour): Promise<boolean> {
  const sameHour = (['today', 'pianoroom_no', 'use_begin', 'use_end'] as const).map((column) =>
    eq(column, use[column]),
  )
  const order = [desc('create_time')]
  const answer = await read(app.api, reading(applications, sameHour, { order, page: firstPage(1000) }))
  if (!isAnswered(answer)) return false
  const others = answer.data?.filter(
    (other) => other.proc_instance_no && !isSameText(other.proc_instance_no, winner) && !isDecided(other),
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
