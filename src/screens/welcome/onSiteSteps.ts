// The stations that a new student passes on arrival, and how far he has come.
import { charge_year } from '../../backend/deployment'
import { asc, reading, textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import type { Student } from '../../backend/users'
import { isEmpty, isSame } from './values'

/** 0 done, 1 in progress, 2 pending. */
export type Progress = 0 | 1 | 2
export const progressTexts = ['(完成)', '(进行中)', '(待完成)']

export interface RegeditStep extends RowOf<'srv_stu_new_register_step'> {
  isOver: Progress
}

export const stepsQuery = reading('srv_stu_new_register_step', undefined, { order: [asc('step_sequence')] })

/** What was done online needs no confirmation at its station, of which this is the type. */
const types = { green: ['绿色通道', '助学贷款'], fees: ['缴费'], bed: ['住宿'] }

/** This year's steps after those that were confirmed and what was done online, with `progressOf` for the rest. */
export function stepsAfter(
  rows: RowOf<'srv_stu_new_register_step'>[],
  records: RowOf<'srv_stu_new_register_record'>[],
  online: Record<keyof typeof types, boolean | undefined>,
  progressOf: (steps: RegeditStep[]) => Progress[],
): RegeditStep[] {
  const steps = rows.filter((row) => isSame(row.registe_year, charge_year))
  const doneOnline = (['green', 'fees', 'bed'] as const)
    .filter((what) => online[what])
    .map((what) => steps.find(({ type }) => types[what].includes(type)))
  const isDone = (step: (typeof steps)[number]) =>
    doneOnline.includes(step) ||
    records.some(({ step_no }) => !isEmpty(step_no) && isSame(step_no, step.step_serial_no))
  const marked = steps.map((step): RegeditStep => ({ ...step, isOver: isDone(step) ? 0 : 2 }))
  return progressOf(marked).map((isOver, index) => ({ ...marked[index]!, isOver }))
}

export const hasBed = (student?: Student) =>
  !isEmpty(student?.room_name) && !isEmpty(student?.dormitory_bed_no)

/** On the hub, the first step and every step after a done one is in progress. */
export function hubProgress(steps: RegeditStep[]): Progress[] {
  let lastDone: unknown
  return steps.map(({ isOver, step_serial_no }, index) => {
    if (isOver !== 0) return index === 0 || isSame(steps[index - 1]!.step_serial_no, lastDone) ? 1 : 2
    lastDone = step_serial_no
    return 0
  })
}

/** Under the report code, only the first step that is not done is in progress. */
export function reportProgress(steps: RegeditStep[]): Progress[] {
  const next = steps.findIndex(({ isOver }) => isOver !== 0)
  return steps.map(({ isOver }, index) => (isOver === 0 ? 0 : index === next ? 1 : 2))
}

export function descriptionOf({
  postion_description,
  description,
}: RowOf<'srv_stu_new_register_step'>): string {
  const part = (label: string, text: unknown) => (isEmpty(text) ? '' : `${label}\n${textOf(text)}`)
  return part('位置：', postion_description) + part('描述：', description)
}
