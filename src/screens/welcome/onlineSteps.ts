// The steps that a new student does from home, and the time window in which they can be changed.
import type { Row } from '../../backend/records'
import { NewDate, timeLeadTime } from '../../backend/times'
import type { IsOpt } from '../../campus/welcome/welcome'

export const done = 0
export const current = 1
export const locked = 2

export interface OnlineStep {
  step_no: number
  step_name: string
  status: typeof done | typeof current | typeof locked
  isshow: 0 | 1
  des: string
  /** A picture in assets/welcome. */
  icon: string
}

type StepName = 'information' | 'green' | 'fees' | 'bed' | 'trip'

/** In their order. The green channel shows only once the student has applied for it. */
export const onlineSteps = (): Record<StepName, OnlineStep> => ({
  information: { ...step(1, '完善信息', '(待提交)', 'perfect.png'), status: current },
  green: { ...step(0, '绿色通道', '(待申请)', 'channel.png'), isshow: 0 },
  fees: step(2, '缴学杂费', '(待缴清)', 'paycost.png'),
  bed: step(3, '选择床位', '(待选择)', 'selectbed.png'),
  trip: step(4, '报到行程', '(待填写)', 'trip.png'),
})

function step(step_no: number, step_name: string, des: string, icon: string): OnlineStep {
  return { step_no, step_name, des, icon, status: locked, isshow: 1 }
}

/** Whether a local time is reached, to the second. One that can't be read never is. */
export const justtime = (time: unknown, now = new Date()) => timeLeadTime(String(time), NewDate(2, now)) >= 0

/** What the window means now: `isOpt` for the steps that still open, `refusal` for those that don't. */
export function windowAt(
  { start_time, end_time }: Row,
  now = new Date(),
): { isOpt: IsOpt; refusal?: string } {
  if (!start_time || !end_time) return { isOpt: 0 }
  const hasEnded = justtime(end_time, now)
  if (!justtime(start_time, now)) return { isOpt: hasEnded ? 2 : 1, refusal: '线上迎新暂未开放' }
  return hasEnded ? { isOpt: 2, refusal: '线上迎新已经结束' } : { isOpt: 0 }
}
