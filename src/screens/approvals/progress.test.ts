import { expect, it } from 'vitest'
import { handlersOf, progressOf } from './progress'

const time = '2026-03-02 09:00:00'
const chart = [
  { step_no: 0, node_name: '提交申请' },
  { step_no: '1', node_name: '部门审核' },
  { step_no: 2, node_name: '领导审批' },
]
const record = (step_no: number, proc_result: string, create_time: string | null = time) => ({
  step_no,
  proc_result,
  create_time,
})
const running = { is_finsh: 0 }

it.each([
  ['that is in progress', 1, '0', { step_no: 1 }, [record(0, 'init')], 'done> pending waiting'],
  [
    'that was forwarded to the next step',
    2,
    0,
    { step_no: 2 },
    [record(0, 'init'), record(1, 'turn')],
    'done> done> pending',
  ],
  ['that is finished', 2, 1, { step_no: 2, is_finsh: 1 }, passes(0, 1, 2), 'done> done> done'],
  [
    'that was refused',
    '1',
    1,
    { step_no: 1, is_finsh: 1 },
    [...passes(0), record(1, 'reject')],
    'done> refused waiting',
  ],
  [
    'that was returned to its start',
    0,
    0,
    { step_no: '-1' },
    [...passes(0), record(1, 'return_to_start')],
    'pending waiting waiting',
  ],
  [
    'that was returned to an earlier step',
    1,
    0,
    { step_no: 1 },
    [...passes(0, 1), record(2, 'return_to_last')],
    'done> pending waiting',
  ],
  ['whose instance has no step', 1, 0, {}, passes(0, 1), 'done> done waiting'],
  [
    'whose last decision has no time',
    1,
    0,
    { step_no: 1 },
    [record(0, 'init', null)],
    'blank pending waiting',
  ],
])(
  'shows the state of each step of a process %s',
  (_, current_step, is_finsh, instance, records, expected) => {
    const answer = { data: chart, current_step, is_finsh } as never
    const steps = progressOf(answer, records, { ...running, ...instance })
    expect(steps.map(({ state, isLeft }) => state + (isLeft ? '>' : '')).join(' ')).toBe(expected)
  },
)

function passes(...steps: number[]) {
  return steps.map((step) => record(step, step ? 'pass' : 'init'))
}

it('names at most twenty current approvers', () => {
  const users = Array.from({ length: 21 }, (_, index) => ({ user_number: index }))
  expect(handlersOf(users).join('')).toMatch(/^0;1;.*;19;\.\.\.$/)
  expect(handlersOf(users.slice(1)).join('')).toMatch(/;20;$/)
})
