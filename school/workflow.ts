// Starting, deciding and following applications. Everything about processes passes through here.
import type { Ask } from './area'
import { Refusal, type Row } from './query'

interface Workflow {
  /** Keeps an application and answers its `proc_instance_no` and `biz_no`. */
  startProc: (ask: Ask) => Row
  approval: (ask: Ask) => Row
  /** Whether the user may decide the current step: `approval` "yes". */
  procAuthority: (ask: Ask) => Row
  /** What the tabs of an application list show, by `proc_data_type`. */
  tabs: Record<string, (row: Row, user: Row) => boolean>
}

export const workflow: Workflow = {
  startProc(ask) {
    const { query, school } = ask
    const number = `${query.proc_name}-${Date.now()}`
    const numbers = { proc_instance_no: number, biz_no: `B${Date.now()}` }
    const data = { proc_state: '审批中', ...(query.data as Row), ...numbers }
    const [row] = school.store.write({ ...query, interfaceName: 'add', data }, ask)
    return { resultMessage: '提交成功', ...numbers, ids: [{ id: row.id }] }
  },
  approval() {
    throw new Refusal('您没有当前步骤的审批权限')
  },
  procAuthority: () => ({ approval: 'no' }),
  tabs: { mine: (row, user) => row.create_user === user.user_number },
}
