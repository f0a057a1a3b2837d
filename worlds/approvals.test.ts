// A repair request passes from hand to hand: approved, sent back or turned over to somebody else, step by step.
import { expect } from 'vitest'
import { askerAt } from '../school/testing'
import type { Row } from '../src/backend/records'
import { ApprovalPage } from '../src/screens/approvals/approvals'
import { means } from './person'
import type { Phone } from './Phone'
import { worlds } from './World'

const serviceName = 'srv_oa_repair_srv_repair_apply'
const isDecision = ({ proc_result }: Row) => proc_result !== 'init'

worlds(async (world) => {
  const { dice } = world
  const { proc_instance_no } = askerAt(world.school)('S2001', 'startProc', {
    serviceName,
    proc_name: 'proc-oa-repair-proc-repair-apply',
    data: {
      repair_type: '其他',
      repair_location: '一楼',
      contact_phone: '13800138000',
      fault_desc: '灯坏了',
    },
  })
  const decisions = () => world.rows('records', { proc_instance_no }).filter(isDecision)
  const phones = new Map(['T1001', 'T1002'].map((number) => [number, world.phone(number)]))

  for (let turns = 0; turns < 9; turns++) {
    const { is_finsh, step_no, handler } = world.row('instances', { proc_instance_no })
    if (is_finsh || step_no === -1) break
    await decide(phones.get(handler)!, dice.pick(['pass', 'pass', 'return_to_last', 'turn']), step_no)
    if (dice.chance(0.3)) await world.pass(dice.upTo(20 * 60_000))
  }

  async function decide(phone: Phone, proc_result: string, step_no: number) {
    const detail = async () =>
      phone.on('repairApplyDetail') ??
      phone.open('repairApplyDetail', world.row(serviceName, { proc_instance_no }))
    await means(phone, {
      what: `"${proc_result}" at step ${step_no}`,
      async prepare() {
        const screen = await detail()
        if (!phone.on(ApprovalPage)) await phone.does(() => screen.onActionClick('approveLink'))
        const form = phone.on(ApprovalPage)
        const asign_user = phone.user.user_number === 'T1002' ? 'T1001' : 'T1002'
        return form && (() => Object.assign(form, { proc_result, remark: '意见', asign_user }).publicCall())
      },
      async sees() {
        const { procServ } = await detail()
        const records = await world.until(procServ.loadProcRecordListData())
        return records?.filter(isDecision).length ?? 0
      },
      stored: () => decisions().length,
    })
    expect(decisions().at(-1)).toMatchObject({ proc_result, step_no })
  }
})
