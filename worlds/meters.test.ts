// A student tops up the room's meters, perhaps twice with the same sum, and uses the hot water when no room-mate does.
import { expect } from 'vitest'
import type { Row } from '../src/backend/records'
import { LifePay } from '../src/screens/meters/LifePay'
import { MeterPage } from '../src/screens/meters/MeterPage'
import { MeterPanel } from '../src/screens/meters/MeterPanel'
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
    await dice.pick([topUp, topUp, takeShower])()
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }

  async function topUp() {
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
    expect(balance - student.account.balance, 'what the student has paid').toBeCloseTo(sum)
  }

  async function takeShower() {
    const meter_no = 'H3205'
    const { valve: other } = await world.phone('S2004').open(MeterPage)
    const valve = () => (student.on(MeterPanel) ?? student.on(MeterPage))?.valve
    const openValve = () =>
      dice.chance(0.5)
        ? student.open(MeterPage)
        : student.open(MeterPanel, { name: '热水表', pagename: meter_no })
    for (const isOpening of [true, false])
      await means(student, {
        what: isOpening ? 'hot water' : 'no more hot water',
        async prepare() {
          // The room-mate may open the valve, and closes it again at the next try.
          await world.until(other.closed.refresh())
          if (!other.closed.value || dice.chance(0.3)) void other.switchchange()
          if (!valve()) await openValve()
          return valve()!.closed.value === isOpening ? () => valve()!.switchchange() : undefined
        },
        async sees() {
          await openValve()
          return +(valve()!.closed.value !== isOpening)
        },
        stored: () => +((world.row('meters', { meter_no }).uid === student.user.uid) === isOpening),
        isDone: (text) => text === (isOpening ? '开闸成功' : '关闸成功'),
      })
  }
})
