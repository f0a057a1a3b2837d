// The steps that a new student completes at home, and the time window in which they can be changed.
import { textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { isReached } from '../../backend/times'
import type { IsOpt } from '../../campus/welcome/welcome'
import type { GreenApplication } from '../../campus/welcome/tables'

export const done = 0
export const current = 1
export const locked = 2

export interface OnlineStep {
  step_no: number
  step_name: string
  /** Undefined while the state is not known. */
  status?: typeof done | typeof current | typeof locked
  des: string
  /** A picture in assets/welcome. */
  icon: string
}

/** What is known about the student. Undefined values were not read yet. */
interface Answers {
  isInformed?: boolean
  application?: GreenApplication
  isPaid?: boolean
  isHoused?: boolean
  /** The fee of the student's bed is perhaps not stored. It can be sent again, and doesn't lock the next step. */
  lacksFee?: boolean
  hasTrip?: boolean
}

export const isDecided = (application?: GreenApplication) =>
  ['完成', '拒绝'].includes(textOf(application?.proc_state))

/** Returns the steps in order. Each one unlocks the next. The green channel shows only after an application for it. */
export function onlineSteps(answers: Answers): OnlineStep[] {
  const { isInformed, application, isPaid, isHoused, lacksFee, hasTrip } = answers
  const isWaiting = application && !isDecided(application)
  const fees = isWaiting && isPaid === false ? locked : stateOf(isPaid, isInformed)
  const hasChosen = isHoused && !lacksFee
  const steps = [
    step('完善信息', stateOf(isInformed, true), ['(已提交,可修改)', '(待提交)'], 'perfect.png'),
    application && {
      ...step('绿色通道', isWaiting ? current : done, [], 'channel.png'),
      des: `(${textOf(application.proc_state)})`,
    },
    step('缴学杂费', fees, ['(已缴清)', '(待缴清)'], 'paycost.png'),
    step(
      '选择床位',
      stateOf(hasChosen, isInformed && isPaid),
      ['(已选择)', isHoused ? '(待提交)' : '(待选择)'],
      'selectbed.png',
    ),
    step(
      '报到行程',
      stateOf(hasTrip, isInformed && isPaid && isHoused),
      ['(已填写、可修改)', '(待填写)'],
      'trip.png',
    ),
  ]
  return steps.filter((shown) => !!shown).map((shown, index) => ({ ...shown, step_no: index + 1 }))
}

/** `isOpen` says whether the steps before it are done. */
function stateOf(isDone: boolean | undefined, isOpen: boolean | undefined): OnlineStep['status'] {
  if (isOpen === false) return locked
  return isOpen === undefined || isDone === undefined ? undefined : isDone ? done : current
}

function step(step_name: string, status: OnlineStep['status'], [after, before]: string[], icon: string) {
  const des = status === undefined ? '' : ((status === done ? after : before) ?? '')
  return { step_name, status, des, icon }
}

/**
 * Returns what the time window means now: `isOpt` is for steps that also open outside the window, and `refusal` is the
 * message for those that don't.
 */
export function windowAt(
  { start_time, end_time }: RowOf<'srv_stu_new_register_set'>,
  now = new Date(),
): { isOpt: IsOpt; refusal?: string } {
  if (!start_time || !end_time) return { isOpt: 0 }
  const hasEnded = isReached(end_time, now)
  if (!isReached(start_time, now)) return { isOpt: hasEnded ? 2 : 1, refusal: '线上迎新暂未开放' }
  return hasEnded ? { isOpt: 2, refusal: '线上迎新已经结束' } : { isOpt: 0 }
}
