// A student becomes a courier and tries to grab a package at the same moment as another courier. The buyer confirms the
// delivery and rates the courier.
import { expect } from 'vitest'
import { LifeMenu } from '../src/screens/life/LifeMenu'
import { ProcDetailPage } from '../src/screens/approvals/ProcDetailPage'
import { CourierEvaluate } from '../src/screens/delivery/CourierEvaluate'
import { LogisticNode } from '../src/screens/delivery/LogisticNode'
import { badgeOf, couriers, packages, parcels, steps } from '../src/screens/delivery/parcels'
import { terms } from '../src/screens/delivery/terms'
import { waybillBasicDetail } from '../src/screens/delivery/waybill'
import { means, reads } from './person'
import type { Phone } from './Phone'
import { worlds } from './World'

const desk = 'distributionManageList'

worlds(async (world) => {
  const { dice } = world
  const [novice, ...others] = ['S2005', 'S2003'].map((number) => world.phone(number))
  const rivals = [novice!, ...others]
  const buyer = world.phone('S2001')
  const { package_code } = world.row(packages, { state: '待抢单' })
  const { parcel_code, order_code } = world.row(parcels, { package_code })
  const courierOf = ({ user: { user_number } }: Phone) => world.row(couriers, { user_number })
  const owner = () => world.row(packages, { package_code }).rob_user

  await apply(novice!)
  await goOnDuty(novice!)
  await grab()
  await world.pass(30_000 + dice.upTo(60_000)) // by then the parcel is on its way
  await receive()
  await evaluate()

  async function apply(phone: Phone) {
    const ask = async () => {
      await phone.leave()
      const menu = await phone.open(LifeMenu)
      await phone.does(() => menu.sendmanger())
    }
    await means(phone, {
      what: 'to become a courier',
      async prepare() {
        if (!phone.on('distributionApplyAdd')) await ask()
        const form = phone.on('distributionApplyAdd')
        if (!form) return undefined
        terms(form).areAccepted = true
        form.field('regional_code').value = '东区宿舍'
        return phone.button(form, 'apply')
      },
      async sees() {
        await ask()
        return +!!(phone.on(ProcDetailPage) ?? phone.on(desk))
      },
      stored: () => world.rows(couriers, { create_user: phone.user.user_number }).length,
    })
    await world.pass(30_000) // by then the demo school has approved the application
  }

  async function goOnDuty(phone: Phone) {
    await means(phone, {
      what: 'to go on duty',
      prepare: async () => phone.button(await reads(phone, desk), 'onDuty'),
      sees: async () => +((await reads(phone, desk)).mainModel.delivery_state === '上班'),
      stored: () => +(courierOf(phone).delivery_state === '上班'),
    })
  }

  /** Lets both couriers tap at the same moment. A courier whose list is stale may tap again later. */
  async function grab() {
    for (let tries = 0; !owner() || dice.chance(0.5); tries++) {
      expect(tries, 'tries to grab it').toBeLessThan(12)
      const taps: (() => unknown)[] = []
      for (const phone of dice.pick([rivals, rivals.toReversed()])) {
        world.isNetworkBad = tries < 3
        phone.answers = ({ buttons }) => buttons.length - 1
        const screen = (dice.chance(0.5) && phone.on(desk)) || (await reads(phone, desk, 'resultsa'))
        const row = screen.list!.rows.find((one) => one.package_code === package_code)
        const tap = row && phone.button(screen, 'cancelOrderTip', row)
        if (tap) taps.push(tap)
      }
      world.isNetworkBad = tries < 3
      await world.until(Promise.all(taps.map((tap) => tap())))
      await world.calm()
    }
    world.isNetworkBad = false
    for (const phone of rivals) {
      const isOwn = owner() === courierOf(phone).courier
      const isTold = phone.told.some((text) => text.includes('抢单成功'))
      expect(isOwn || !isTold, `${phone.user.user_disp} has the package, if the app said so`).toBe(true)
      const { list } = await reads(phone, desk, 'resultsd')
      expect(
        list!.rows.some((row) => row.package_code === package_code),
        `the package is in the list of ${phone.user.user_disp}`,
      ).toBe(isOwn)
    }
  }

  async function receive() {
    const open = () => buyer.open(waybillBasicDetail, { parcel_code })
    await means(buyer, {
      what: `${parcel_code} has arrived`,
      async prepare() {
        const screen = buyer.on(waybillBasicDetail) ?? (await open())
        return screen.parcel.value?.delivery_state === '配送中' ? () => screen.receiptConfirm() : undefined
      },
      sees: async () => +((await open()).parcel.value?.delivery_state === '已签收'),
      stored: () => world.rows(steps, { parcel_code, delivery_state: '已签收' }).length,
      isDone: (text) => text === '操作成功',
    })
    expect(world.row(parcels, { parcel_code }).delivery_state).toBe('已签收')
    expect(world.row('srv_rear_mall_order_basic', { order_code }).order_status).toBe('待评价')
    expect(world.row(packages, { package_code }).state).toBe('完成')
  }

  async function evaluate() {
    const open = () => buyer.open(LogisticNode, { parcel_code })
    const service_score = 1 + dice.upTo(4)
    await means(buyer, {
      what: `${service_score} stars for who brought ${parcel_code}`,
      async prepare() {
        if (!buyer.on(CourierEvaluate)) {
          const screen = await open()
          if (badgeOf(screen.parcel.value ?? {}) === '评价') await buyer.does(() => screen.goelva())
        }
        const form = buyer.on(CourierEvaluate)
        return form && (() => Object.assign(form, { star3: service_score }).adddata())
      },
      sees: async () => +(badgeOf((await open()).parcel.value ?? {}) === '查看'),
      stored: () => +(world.row(parcels, { parcel_code }).evaluated_state === '已评价'),
    })
    expect(world.rows('srv_rear_mall_evaluated_delivery', { parcel_code })).toMatchObject([{ service_score }])
  }
})
