// Water and electricity meters: balances, hot-water valves, readings and recharges.
import { day, menu, Refusal, sample, valueOf, type Area, type Ask, type View } from '../area'
import { takeSigned } from '../bank'
import { kindOf } from '../store'
import { page, type Row } from '../query'

type Kind = '冷水表' | '热水表' | '电表'
type Room = [building: string, number: string, people: string[]]

const dormitories: Room[] = [
  ['1', '301', ['S2001', 'S2003', 'S2005']],
  ['3', '205', ['S2002', 'S2004', 'S2006']],
]
const flats: Room[] = [
  ['8', '502', ['T1001']],
  ['8', '503', ['T1002']],
]
const dwellersOf = (rooms: Room[]) => rooms.flatMap(([, , people]) => people)

const tariffs = {
  冷水表: {
    letter: 'C',
    trade_type: '冷水充值',
    price: 3.2,
    unit: '吨',
    amount: 12.5,
    use_total_amount: 126,
  },
  热水表: { letter: 'H', trade_type: '热水充值', price: 0.04, unit: '升', balance: 28.6 },
  电表: { letter: 'E', trade_type: '电费充值', price: 0.6, unit: '度', balance: 30 },
}

export default (): Area => ({
  tables: {
    userMenuService: [
      menu('智能水电', 'MeterPage', 'water', { sys_name: 'REAR', app_seq: 9, for: dwellersOf(dormitories) }),
      menu('智能水电', 'MeterPage', 'water', { sys_name: 'REAR', app_seq: 700, for: dwellersOf(flats) }),
      menu('用水记录样例', 'PurchaseHistory', 'reader', sample(924)),
      menu('缴费记录样例', 'PaymentHistory', 'receipt', sample(925)),
    ],

    meters: {
      hidden: true,
      rows: [
        ...dormitories.flatMap((room) => [meter('冷水表', room), meter('热水表', room), meter('电表', room)]),
        ...flats.map((room) => meter('电表', room)),
      ],
    },
    // 张三 has no card yet, and 王浩's card could not be bound.
    meter_cards: {
      hidden: true,
      rows: ['S2002', 'S2003', 'S2004', 'S2005', 'S2006'].map((user_number) => ({
        user_number,
        bind_status: user_number === 'S2003' ? '失败' : '成功',
      })),
    },
    meter_recharges: {
      hidden: true,
      rows: [...dormitories, ...flats].flatMap(([building, number, people]) =>
        Object.values(tariffs).flatMap(({ letter }) =>
          [50, 20, 100].map((recharge_amonut, index) => ({
            meter_no: letter + building + number,
            recharge_amonut,
            user_number: people[index % people.length],
            create_time: day(-9 - index * 28, '19:20'),
          })),
        ),
      ),
    },

    srv_rear_hep_coldmeter_balance: (ask) => ownMeters(ask, '冷水表'),
    srv_rear_hep_hotmeter_balance_app: (ask) =>
      ownMeters(ask, '热水表').map((row) => ({
        ...row,
        card_no: ask.user.card_no,
        bind_status: cardOf(ask)?.bind_status ?? '未绑定',
      })),
    srv_rear_hep_electricmeter_balance_app: (ask) => ownMeters(ask, '电表'),
    srv_rear_hep_electricmeter_balance_app_staff: (ask) => ownMeters(ask, '电表'),
    srv_rear_hep_meter_cfg: (ask) => ownMeters(ask, '热水表'),
    srv_meter_real_time: (ask) =>
      ownMeters(ask, '热水表').map(({ meter_no, uid }) => ({
        meter_no,
        read_type: '状态',
        阀门状态: uid ? '开' : '关闭',
        用户号: uid,
      })),

    srv_rear_hep_electricmeter_record: history('电表', (step, left) => ({
      active_degree: 1204 + step * 3.5,
      price: 0.6,
      balance: 30 + (left % 45) * 2.1,
    })),
    srv_rear_hep_coldmeter_record: history('冷水表', (step, left) => ({
      use_total_amount: 34.75 + step * 0.25,
      price: 3.2,
      amount: 12.5 + (left % 60) * 0.25,
    })),
    srv_rear_hep_hotmeter_record: history(
      '热水表',
      (_, left) => ({ use_amount: 35, unit_price: 0.04, use_money: 1.4, balance: 28.6 + (left % 30) * 1.4 }),
      ['07:10', '12:40', '21:30'],
    ),
    srv_user_recharge: (ask) =>
      ownMeters(ask).flatMap(({ meter_no, meter_type, building_name, layer_no, dormitory_name }) =>
        ask.school.store
          .rows('meter_recharges')
          .filter((row) => row.meter_no === meter_no)
          .map((row) => ({
            ...row,
            meter_type,
            building_name,
            layer_no,
            dormitory_name,
            recharge_status: '充值成功',
          })),
      ),
  },

  services: {
    srv_meter_valve_control: (ask) => {
      const valve = meterOf(ask, '热水表', valueOf(ask.query, 'meter_no'))
      if (cardOf(ask)?.bind_status !== '成功') throw new Refusal('您的热水卡还没有绑定成功')
      if (valve.uid && valve.uid !== ask.user.uid) throw new Refusal('热水正在被同宿舍的其他账号使用')
      const isOpening = valueOf(ask.query, 'state') === '开'
      Object.assign(valve, {
        water_switch_status: isOpening ? '开' : '关',
        uid: isOpening ? ask.user.uid : null,
      })
      return { resultMessage: isOpening ? '开闸成功' : '关闸成功' }
    },

    srv_hotmeter_bind: (ask) => {
      const { data, user, school } = ask
      if (data.user_number !== user.user_number || !data.card_no || data.card_no !== user.card_no)
        throw new Refusal('只能绑定自己的校园卡')
      if (!ownMeters(ask, '热水表').length) throw new Refusal('您的宿舍没有热水表')
      const card = cardOf(ask) ?? school.store.add('meter_cards', { user_number: user.user_number }, ask)
      card.bind_status = '成功'
      return { resultMessage: '绑定成功' }
    },

    srv_user_recharge: (ask) => (kindOf(ask.query) ? recharge(ask) : rechargesOf(ask)),
  },
})

function meter(meter_type: Kind, [building_name, dormitory_name, people]: Room): Row {
  const { letter, trade_type: _, ...tariff } = tariffs[meter_type]
  const valve = {
    // The state of one valve is unknown, so that the app has to ask the meter itself.
    water_switch_status: building_name === '1' ? '未知' : '关',
    meter_address: `2018${building_name}${dormitory_name}`,
    hub_address: `HUB-0${building_name}`,
  }
  return {
    meter_no: letter + building_name + dormitory_name,
    meter_type,
    people,
    building_name,
    layer_no: dormitory_name[0],
    dormitory_name,
    room_name: `${building_name}号楼${dormitory_name}`,
    ...tariff,
    ...(meter_type === '热水表' && valve),
    create_time: day(-300, '09:00'),
  }
}

function metersIn({ school, user }: Ask, kind?: unknown): Row[] {
  return school.store
    .rows('meters')
    .filter(
      (row) => (row.people as unknown[]).includes(user.user_number) && (!kind || row.meter_type === kind),
    )
}

/** Returns the meters of the caller's rooms, without the list of the people who live there. */
function ownMeters(ask: Ask, kind?: Kind): Row[] {
  return metersIn(ask, kind).map(({ people: _, ...row }) => ({ ...row, user_number: ask.user.user_number }))
}

function meterOf(ask: Ask, kind: unknown, meter_no: unknown): Row {
  const found = kind && metersIn(ask, kind).find((row) => row.meter_no === meter_no)
  if (!found) throw new Refusal('没有这块表')
  return found as Row
}

function cardOf({ school, user }: Ask): Row | undefined {
  return school.store.rows('meter_cards').find((row) => row.user_number === user.user_number)
}

/**
 * Returns a view with a year of readings, by default one each evening. `columns` gets the number of a reading, and how
 * many come after it.
 */
function history(kind: Kind, columns: (step: number, left: number) => Row, times = ['21:30']): View {
  const count = 365 * times.length
  return (ask) =>
    ownMeters(ask, kind).flatMap(({ meter_no, user_number }) =>
      Array.from({ length: count }, (_, step) => {
        const left = count - 1 - step
        const time = day(-1 - Math.floor(left / times.length), times[step % times.length])
        return {
          id: step + 1,
          meter_no,
          user_number,
          read_time: time,
          create_time: time,
          ...columns(step, left),
        }
      }),
    )
}

/** Ignores the condition on `user_number`: it means the user's rooms, but the column holds the user who paid. */
function rechargesOf(ask: Ask): Row {
  const condition = ask.query.condition?.filter(({ colName }) => colName !== 'user_number')
  return page(ask.school.store.read({ ...ask, query: { ...ask.query, condition } }), ask.query)
}

function recharge(ask: Ask): Row {
  const { order_amount: amount, meter_type, meter_no } = ask.data
  const paid = meterOf(ask, meter_type, meter_no)
  const { trade_type } = tariffs[meter_type as Kind]
  return takeSigned(ask, { amount, trade_type, trade_details: `${meter_type} ${meter_no}` }, () => {
    if (meter_type === '冷水表') paid.amount = Number(paid.amount) + Number(amount) / Number(paid.price)
    else paid.balance = Number(paid.balance) + Number(amount)
    const row = { meter_no, recharge_amonut: amount, user_number: ask.user.user_number }
    ask.school.store.add('meter_recharges', row, ask)
  })
}
