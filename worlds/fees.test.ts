// A new student pays the tuition with WeChat, in instalments that may be equal.
import { expect } from 'vitest'
import { sumOf } from '../src/backend/money'
import { textOf } from '../src/backend/records'
import { PayCostList } from '../src/screens/fees/PayCostList'
import { PayCostPage } from '../src/screens/fees/PayCostPage'
import { WxDetail } from '../src/screens/fees/WxDetail'
import { means } from './person'
import { worlds } from './World'

const charges = 'srv_fin_new_should_charge_amount'
const payments = 'srv_fin_new_actual_charge_amount'
const uid = '2007'

worlds(async (world) => {
  const { dice } = world
  const student = world.phone('S2007')
  world.row(charges, { uid, fin_name: '学费' }).charge_amount = dice.pick([9800, 29800])
  const wanted = ['大学生医疗保险', '床上用品'].filter(() => dice.chance(0.5))

  for (let owed = await payable(); owed > 0; owed = await payable()) {
    await means(student, {
      what: `to pay some of ${owed} yuan`,
      async prepare() {
        if (!student.on(WxDetail)) {
          const page = student.on(PayCostPage) ?? (await openFees())
          // If the student owes less than before, this instalment has already been paid.
          if (page?.canPay && Number(page.to_pay_amount2) === owed)
            await student.does(() => page.pushAlipay())
        }
        const screen = student.on(WxDetail)
        return screen && (() => screen.subWxPay())
      },
      sees: async () => (await openFees())?.payments.value?.length ?? 0,
      stored: () => world.rows(payments, { uid }).length,
    })
    expect(world.row(payments, { uid }).charge_amount).toBe(Math.min(owed, 10_000))
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }
  const sum = (rows: string, column: string) => sumOf(world.rows(rows, { uid }).map((row) => row[column]))
  expect(sum(payments, 'charge_amount')).toBe(sum(charges, 'charge_amount'))
  const chosen = world.rows(charges, { uid, fin_type: '其他' }).map(({ fin_name }) => fin_name)
  expect(chosen.sort()).toEqual([...wanted, '实训耗材'].sort())

  async function openFees() {
    await student.leave()
    const list = await student.open(PayCostList, { isOpt: 0 })
    await student.does(() => list.subnext())
    const page = student.on(PayCostPage)
    for (const item of page?.stuchageKexuanList ?? [])
      if (wanted.includes(textOf(item.fin_name)) && !item.checked && item.pay_status !== '已缴')
        page!.isCheckChange(item, true)
    return page
  }

  async function payable() {
    return Number((await openFees())!.to_pay_amount2)
  }
})
