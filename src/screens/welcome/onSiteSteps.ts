// The on-site steps that a new student completes on arrival, and their progress.
import { charge_year } from '../../backend/deployment'
import { asc, isEmpty, isSameText, reading, textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import type { Student } from '../../backend/users'

const done = 0
const current = 1
const pending = 2
/** The read that shows the progress has not finished, or has failed. */
const unknown = 3
export type Progress = typeof done | typeof current | typeof pending | typeof unknown
export const progressTexts = ['(完成)', '(进行中)', '(待完成)', '']

export interface RegeditStep extends RowOf<'srv_stu_new_register_step'> {
  isOver: Progress
}

export const stepsQuery = reading('srv_stu_new_register_step', undefined, { order: [asc('step_sequence')] })

/** The types of the on-site steps that need no confirmation if the student has completed them online. */
const types = { green: ['绿色通道', '助学贷款'], fees: ['缴费'], bed: ['住宿'] }

/**
 * Returns this year's steps with their progress. A step is done if it has a record or was completed online, and
 * `progressOf` decides which of the others are in progress. Undefined `records` and `online` values were not read yet.
 */
export function stepsAfter(
  rows: RowOf<'srv_stu_new_register_step'>[],
  records: RowOf<'srv_stu_new_register_record'>[] | undefined,
  online: Record<keyof typeof types, boolean | undefined>,
  progressOf: (steps: RegeditStep[]) => Progress[],
): RegeditStep[] {
  const steps = rows.filter((row) => isSameText(row.registe_year, charge_year))
  const stationOf = (what: keyof typeof types) => steps.find(({ type }) => types[what].includes(textOf(type)))
  const signs = (['green', 'fees', 'bed'] as const).map((what) => [stationOf(what), online[what]] as const)
  const marked = steps.map((step): RegeditStep => {
    const isRecorded = records?.some(
      ({ step_no }) => !isEmpty(step_no) && isSameText(step_no, step.step_serial_no),
    )
    const isDone = [isRecorded, ...signs.filter(([station]) => station === step).map(([, sign]) => sign)]
    return { ...step, isOver: isDone.includes(true) ? done : isDone.includes(undefined) ? unknown : pending }
  })
  return progressOf(marked).map((isOver, index) => ({ ...marked[index]!, isOver }))
}

export const hasBed = (student?: Student) =>
  !isEmpty(student?.room_name) && !isEmpty(student?.dormitory_bed_no)

/** On the hub, the first step and every step after a done one is in progress. */
export function hubProgress(steps: RegeditStep[]): Progress[] {
  let lastDone: unknown
  return steps.map(({ isOver, step_serial_no }, index) => {
    const before = steps[index - 1]
    if (isOver === done) lastDone = step_serial_no
    if (isOver !== pending) return isOver
    if (before?.isOver === unknown) return unknown
    return !before || isSameText(before.step_serial_no, lastDone) ? current : pending
  })
}

/** Under the report code, only the first step that is not done is in progress. */
export function reportProgress(steps: RegeditStep[]): Progress[] {
  const next = steps.findIndex(({ isOver }) => isOver === pending)
  const isNextKnown = steps.slice(0, next).every(({ isOver }) => isOver === done)
  return steps.map(({ isOver }, index) => (index !== next ? isOver : isNextKnown ? current : unknown))
}

export function descriptionOf({
  postion_description,
  description,
}: RowOf<'srv_stu_new_register_step'>): string {
  const part = (label: string, text: unknown) => (isEmpty(text) ? '' : `${label}\n${textOf(text)}`)
  return part('位置：', postion_description) + part('描述：', description)
}
