import { textOf, type Response } from '../../backend/records'
import type { RowOf, Value } from '../../backend/tables'
import type { Decision, Step } from './tables'

export interface Progress {
  name: Value
  /**
   * "done": decided. "pending": waiting for its decision. "refused": the process has ended here. "waiting": not yet
   * reached. "blank": decided at an unknown time.
   */
  state: 'done' | 'pending' | 'refused' | 'waiting' | 'blank'
  /** The time of the decision, or a text in its place. */
  time: Value
  /** The process has moved on from this step. */
  isLeft: boolean
}

/** Returns the steps of a process with their states. `records` are its past decisions, oldest first. */
export function progressOf(
  chart: Response<Step>,
  records: Decision[],
  instance: RowOf<'srv_proc_instance_service'>,
): Progress[] {
  const current = Number(chart.current_step ?? 0)
  return (chart.data ?? []).map(({ step_no, node_name }) => {
    const step = Number(step_no)
    const isCurrent = step === current
    const decision = records.findLast((record) => String(record.step_no) === String(step_no))
    const become = (state: Progress['state'], time: Value = '', isLeft = false): Progress => {
      return { name: node_name, state, time, isLeft }
    }

    const isSentBack = step === 0 && Number(instance.step_no) === -1
    if (isSentBack) return become('pending', '待审核')
    if (!['pass', 'init', 'turn'].includes(textOf(decision?.proc_result))) {
      if (isCurrent && isRunning(chart)) return become('pending', '待审核')
      return isCurrent && decision ? become('refused', resultText(decision)) : become('waiting')
    }
    if (!decision?.create_time) return become('blank')
    const isHereAgain = step !== 0 && Number(instance.step_no) === step && Number(instance.is_finsh) !== 1
    if (isCurrent && isHereAgain) return become('pending', '待审核')
    return become('done', decision.create_time, !isCurrent)
  })
}

export function isRunning({ is_finsh }: Response): boolean {
  return Number(is_finsh ?? 0) === 0
}

const results: Record<string, string> = {
  init: '开启',
  pass: '同意',
  return_to_last: '返回上一步',
  return_to_start: '返回开始',
  turn: '转派',
}

export function resultText({ proc_result }: Decision): string {
  return results[textOf(proc_result)] ?? '拒绝'
}

/** Returns the first twenty users who can decide the current step. */
export function handlersOf(users: RowOf<'srv_sys_proc_node_user'>[]): string[] {
  const numbers = users.slice(0, 20).map(({ user_number }) => (user_number == null ? '' : `${user_number};`))
  return users.length > 20 ? [...numbers, '...'] : numbers
}
