// What an approver may do at each step of a car application.
import type { SchoolTag } from '../../backend/deployment'
import { pass, type Decision } from '../../campus/approval/ApprovalForm'

export interface StepRules {
  /** The default decisions, until the server has sent those of the step. */
  decisions: Decision[]
  /** A "pass" assigns vehicles and drivers. */
  isSelCar?: boolean
}

const reject = { key: 'reject', value: '改变方式' }
const back = { key: 'return_to_start', value: '返回开始' }
const turn = { key: 'turn', value: '转换' }

export const usualRules: StepRules = { decisions: [pass, reject] }

export function rulesAt(school: SchoolTag, step_no: number): StepRules {
  if (school !== 'pelmo') {
    return step_no === 5 ? { ...usualRules, isSelCar: true } : { decisions: [pass, reject, turn] }
  }
  if (step_no === 1) return { decisions: [pass, reject, back], isSelCar: true }
  return step_no === 3 ? { decisions: [reject, back, turn] } : usualRules
}
