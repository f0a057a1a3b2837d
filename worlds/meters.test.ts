// A student tops up the meters of her room, also twice with the same sum.
import { expect } from 'vitest'
import type { Row } from '../src/backend/records'
import { LifePay } from '../src/screens/meters/LifePay'
import { MeterPage } from '../src/screens/meters/MeterPage'
import { means, reads } from './person'
import { worlds } from './World'

const meters = [
  { kind: '冷水表', meter_no: 'C3205', records: 'coldWaterMeterManagementList' },
  { kind: '热水表', meter_no: 'H3205', records: 'hotwaterMeterManagementList' },
  { kind: '电表', meter_no: 'E3205', records: 'electornicMeterManagementList' },
] as const

worlds(async (world) => {
  const { dice } = world
  const student = world.phone('S2002')
  student.canPay()
  student.picks = () => ({ pass: '123456' })

  for (let errands = 1 + dice.upTo(3); errands > 0; errands--) {
    const { kind, meter_no, records } = dice.pick(meters)
    const sum = dice.pick([20, 50])
    const { balance } = student.account
    const isIt = (row: Row) => Number(row.recharge_amonut) === sum
    await means(student, {
      what: `${sum} yuan for ${kind}`,
      async prepare() {
        if (!student.on(LifePay)) {
          const page = student.on(MeterPage) ?? (await student.open(MeterPage))
          await student.does(() => page.JumpPage2(kind))
        }
        const form = student.on(LifePay)
        return form && (() => Object.assign(form, { monery: sum }).subPay())
      },
      sees: async () => (await reads(student, records, 'recharge-recording')).list!.rows.filter(isIt).length,
      stored: () => world.rows('meter_recharges', { meter_no }).filter(isIt).length,
      isDone: (text) => ['支付成功', '充值成功'].includes(text),
    })
    expect(balance - student.account.balance, 'what it took').toBeCloseTo(sum)
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }
})
