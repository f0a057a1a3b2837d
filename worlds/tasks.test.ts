// A user accepts a task or sends it back. Only one decision may be stored.
import { expect } from 'vitest'
import { means } from './person'
import { worlds } from './World'

worlds(async (world) => {
  const phone = world.phone('T1001')
  const [button, assign_result] = world.dice.pick([
    ['apply', '接受'],
    ['rejectionTask', '退回'],
  ] as const)
  const { id } = world.row('srv_oa_task_task_info', { proc_state: '待接收', create_user: 'T1002' })
  const open = () => phone.open('taskMgmtDetail', { id })
  const decisions = () => world.rows('srv_oa_task_assign_record', { task_id: id })

  await means(phone, {
    what: `"${assign_result}" for task ${id}`,
    prepare: async () => phone.button(phone.on('taskMgmtDetail') ?? (await open()), button),
    sees: async () => +((await open()).mainModel.proc_state !== '待接收'),
    stored: () => decisions().length,
    isDone: (text) => text === '操作成功',
  })
  expect(decisions()).toMatchObject([{ assign_result }])
})
