// Couriers, the packages that they grab, the parcels in them, and what the couriers earn.
import {
  clock,
  day,
  menu,
  now,
  numbered,
  picture,
  portrait,
  Refusal,
  valueOf,
  type Area,
  type Ask,
} from '../area'
import { courierOf } from '../mall'
import { page, type Row } from '../query'
import type { School } from '../school'
import { approveSoon } from '../workflow'

const couriers = 'srv_rear_mall_delivery_courier'
const packages = 'srv_rear_mall_delivery_parcel_package'
const parcels = 'srv_rear_mall_delivery_parcel'
const steps = 'srv_rear_mall_delivery_track_record'

/** The time from a grab until the depot hands over the package, in milliseconds. */
const pickUpTime = 30_000

const veteran = {
  courier: 'PS0001',
  courier_name: '王浩',
  telephone: '13800002003',
  img_no: portrait(11, '男'),
}
const carriedByVeteran = {
  rob_user: 'PS0001',
  rob_user_name: 'S2003',
  user_number: 'S2003',
  courier_name: '王浩',
}
const isCourier = (user: Row, school: School) => !!courierOf(school, user)
const mayApply = (user: Row, school: School) =>
  /^S/.test(String(user.user_number)) && !isCourier(user, school)
const place = { sys_name: 'REAR', for: isCourier } as const

export default (): Area => {
  const waiting = shipment(1, 0, '待抢单', '配货中')
  const underWay = shipment(2, -1, '配送中', '配送中')
  const done = shipment(3, -3, '完成', '已签收')
  const all = [waiting, underWay, done]
  return {
    tables: {
      userMenuService: [
        menu('申请配送', 'distributionApplyAdd', 'personAdd', { ...place, app_seq: 680, for: mayApply }),
        menu('配送管理', 'distributionManageList', 'bicycle', { ...place, app_seq: 2 }),
        menu('配送员工卡', 'courierCodePage', 'barcode', { ...place, app_seq: 682 }),
        menu('配送工资', 'wageInfoList', 'cash', { ...place, app_seq: 683 }),
        menu('配送统计', 'statisticalInfoList', 'statsChart', { ...place, app_seq: 684 }),
        menu('统计详情', 'statisticalDetail', 'reader', { ...place, app_seq: 685 }),
      ],
      [couriers]: {
        rows: [
          {
            ...veteran,
            user_number: 'S2003',
            gender: '男',
            state: '正常',
            delivery_state: '上班',
            regional_code: '东区宿舍',
            proc_state: '完成',
            create_user: 'S2003',
            create_time: day(-90, '10:00'),
          },
        ],
        add: takeApplication,
        update(_, changes) {
          if (Object.keys(changes).some((column) => column in ofEmployee))
            throw new Refusal('您没有修改配送员状态的权限')
        },
      },
      srv_rear_mall_delivery_region_set: ['东区宿舍', '西区宿舍', '教学区'].map((regional_name, index) => ({
        regional_name,
        regional_code: numbered('QY', index + 1),
      })),
      [packages]: { rows: all.map(({ bundle }) => bundle), update: takeGrab },
      [parcels]: { rows: all.map(({ parcel }) => parcel), update: takeReceipt },
      [steps]: { rows: all.flatMap(({ history }) => history), check: checkStep },
      srv_rear_mall_order_basic: all.map(({ order }) => order),
      srv_rear_mall_order_details: all.map(({ line }) => line),
      srv_rear_mall_evaluated_delivery: { rows: [], check: checkEvaluation, scoreOf: 'parcel_code' },
      srv_rear_mall_quantity_goods: packagesInHand,
      srv_rear_mall_delivery_courier_analysis: statistics,
      srv_rear_mall_delivery_wages: {
        rows: [42, 57, 38].map((count, index) => ({
          user_number: 'S2003',
          courier_id: veteran.courier,
          wages_month: day(-31 * (index + 1)).slice(0, 7),
          completion_number: String(count),
          completion_amount: (count * 3).toFixed(2),
          pay_state: '已发放',
          pay_date: day(-31 * index, '09:00'),
          create_time: day(-31 * index, '09:00'),
        })),
      },
    },
    processes: {
      'proc-rear-mall-delivery-courier': {
        title: '配送员申请',
        steps: { 1: '后勤处审核' },
        about: 'regional_code',
        onFinished: employ,
      },
    },
    anonymous: [couriers],
    services: { [couriers]: disclose, [packages]: handOver, [parcels]: handOver, [steps]: handOver },
  }
}

/** Answers a read at the anonymous address with only the state of a user's application, and ignores other conditions. */
function disclose({ url, school, query }: Ask): Row | undefined {
  if (!url.pathname.startsWith('/qvsys/anonymous/')) return undefined
  const own = school.store.rows(couriers).filter((row) => row.user_number === valueOf(query, 'user_number'))
  return page(own, { colNames: ['id', 'proc_state', 'proc_instance_no', 'biz_no'] })
}

/** What the school enters when it employs a courier. */
const ofEmployee = { courier: null, state: null, entry_time: null }

function takeApplication(application: Row, ask: Ask) {
  Object.assign(application, ofEmployee)
  application.user_number ??= ask.user.user_number // the application may name another user
  if (!ask.school.account(application.user_number)) throw new Refusal('用户不存在')
  approveSoon(application.proc_instance_no, ask)
}

function employ(application: Row, school: School) {
  const account = school.account(application.user_number)!
  Object.assign(application, {
    courier: numbered('PS', application.id),
    courier_name: account.user_disp,
    gender: account.gender,
    img_no: account.photo_url,
    state: '正常',
    entry_time: day(0),
  })
}

function takeGrab(bundle: Row, changes: Row, { school, user }: Ask) {
  if (bundle.state !== '待抢单') throw new Refusal('该配送单已被抢')
  const courier = courierOf(school, user)
  if (!courier || courier.courier !== changes.rob_user) throw new Refusal('您不是配送员')
  if (changes.state !== '待取货') throw new Refusal('您没有修改配送单状态的权限')
  Object.assign(changes, {
    courier_name: courier.courier_name,
    user_number: user.user_number,
    dispatch_time: now(),
  })
}

/** Hands over the packages that are due. Runs before each request for packages, parcels or their tracking. */
function handOver(ask: Ask): undefined {
  const { school } = ask
  for (const bundle of school.store.rows(packages)) {
    const waited = clock().getTime() - Date.parse(String(bundle.dispatch_time).replace(' ', 'T'))
    if (bundle.state !== '待取货' || waited < pickUpTime) continue
    bundle.state = '配送中'
    const { courier, courier_name, telephone, img_no } = courierOf(school, bundle)!
    for (const parcel of parcelsIn(school, bundle)) {
      const { parcel_code } = parcel
      Object.assign(parcel, { delivery_state: '配送中', courier, courier_name, telephone, img_no })
      school.store.add(
        steps,
        { parcel_code, delivery_state: '配送中', remark: `配送员${courier_name}已取货，正在配送` },
        ask,
      )
      const lines = school.store
        .rows('srv_rear_mall_order_details')
        .filter((line) => line.parcel_code === parcel_code)
      for (const line of lines) line.state = '配送中'
    }
  }
}

const parcelOf = ({ parcel_code }: Row, { store }: School) =>
  store.rows(parcels).find((row) => row.parcel_code === parcel_code)

/** Refuses a receipt by somebody else. The buyer can also confirm the delivery on the courier's phone. */
function checkReceiver(parcel: Row | undefined, { school, user }: Ask) {
  const bundle = school.store.rows(packages).find((row) => row.package_code === parcel?.package_code)
  if (![parcel?.create_user, bundle?.user_number].includes(user.user_number))
    throw new Refusal('只能签收自己的包裹')
}

/** Checks the tracking step that a receipt adds. The same request then changes the parcel. */
function checkStep(step: Row, ask: Ask) {
  const parcel = parcelOf(step, ask.school)
  checkReceiver(parcel, ask)
  if (step.delivery_state !== '已签收') throw new Refusal('您没有修改配送状态的权限')
  checkUnderWay(parcel!)
}

function checkUnderWay({ delivery_state }: Row) {
  if (delivery_state === '已签收') throw new Refusal('该包裹已经签收')
  if (delivery_state !== '配送中') throw new Refusal('该包裹还未开始配送')
}

function checkEvaluation(evaluation: Row, { school, user }: Ask) {
  const parcel = parcelOf(evaluation, school)
  if (parcel?.create_user !== user.user_number || parcel!.delivery_state !== '已签收')
    throw new Refusal('只能评价自己签收的包裹')
}

function takeReceipt(parcel: Row, changes: Row, ask: Ask) {
  checkReceiver(parcel, ask)
  if (!['已签收', undefined].includes(changes.delivery_state as string))
    throw new Refusal('您没有修改配送状态的权限')
  if (changes.evaluated_state === '已评价' && parcel.create_user !== ask.user.user_number)
    throw new Refusal('只能评价自己签收的包裹')
  if (changes.delivery_state !== '已签收') return
  checkUnderWay(parcel)
  changes.completion_time = now()
  endPackage(ask.school, parcel)
}

/** Ends a package if this is the last of its parcels. */
function endPackage(school: School, parcel: Row) {
  const bundle = school.store.rows(packages).find(({ package_code }) => package_code === parcel.package_code)!
  const isLast = parcelsIn(school, bundle).every((other) => other === parcel || isOver(other))
  if (isLast) Object.assign(bundle, { state: '完成', completion_time: now() })
}

const isOver = ({ delivery_state }: Row) => ['已签收', '已退库'].includes(String(delivery_state))

/** Sends a parcel back to the depot, after all its goods were refunded. */
export function recall(school: School, parcel_code: unknown) {
  const parcel = school.store.rows(parcels).find((row) => row.parcel_code === parcel_code)
  if (!parcel || isOver(parcel)) return
  parcel.delivery_state = '已退库'
  endPackage(school, parcel)
}

function packagesInHand({ school }: Ask): Row[] {
  const open = school.store.rows(packages).filter(({ state }) => state !== '完成')
  return school.store
    .rows(couriers)
    .map(({ courier }) => ({ courier, number: open.filter(({ rob_user }) => rob_user === courier).length }))
}

/** Returns the caller's finished packages by day, the latest first. */
function statistics({ school, user }: Ask): Row[] {
  const done = school.store
    .rows(packages)
    .filter(({ state, user_number }) => state === '完成' && user_number === user.user_number)
  const dayOf = ({ completion_time }: Row) => String(completion_time).slice(0, 10)
  return [...new Set(done.map(dayOf))]
    .sort()
    .reverse()
    .map((completion_time, index) => {
      const ofDay = done.filter((bundle) => dayOf(bundle) === completion_time)
      const fee = ofDay.reduce((sum, { remuneration }) => sum + Number(remuneration), 0)
      return {
        id: index + 1,
        courier: ofDay[0]!.rob_user,
        completion_time,
        delivery_sum: ofDay.length,
        delivery_fee: fee.toFixed(2),
      }
    })
}

function parcelsIn(school: School, { package_code }: Row): Row[] {
  return school.store.rows(parcels).filter((parcel) => parcel.package_code === package_code)
}

/** Returns an order of S2001 with its own parcel and package. */
function shipment(number: number, offset: number, state: string, delivery_state: string) {
  const [order_code, parcel_code, package_code] = ['M2024PS', 'PC2024', 'PK2024'].map((letters) =>
    numbered(letters, number),
  )
  const isTaken = state !== '待抢单'
  const isDone = state === '完成'
  const create_time = day(offset, '08:00')
  const bought = { order_code, merchant_code: 'M3001', total_amount: 25, create_user: 'S2001', create_time }
  const receiver = {
    receive_name: '张三',
    contact_way: '13800002001',
    delivery_address: '东区宿舍 1 号楼 302',
  }
  const remarks = ['商品已出库，等待配送员取货', '配送员王浩已取货，正在配送', '您的包裹已经签收']
  return {
    order: {
      ...bought,
      ...receiver,
      merchant_name: '校园超市',
      order_details: '红富士苹果 2 斤',
      order_status: isDone ? '待评价' : '已发货',
      pay_method: '在线支付',
      order_amount: 25,
      is_parent: '否',
    },
    line: {
      ...bought,
      order_details_code: `${order_code}-G0005`,
      parcel_code,
      goods_code: 'G0005',
      goods_name: '红富士苹果',
      main_pictures: picture('nutrition', 4),
      goods_type: '商品',
      goods_price: 12.5,
      goods_amount: '12.50',
      goods_company: '斤',
      number: 2,
      delivery_mode: '配送',
      state: delivery_state === '配货中' ? '准备中' : delivery_state,
      is_complete: 1,
    },
    parcel: {
      ...receiver,
      ...(isTaken && veteran),
      parcel_code,
      package_code,
      order_code,
      delivery_state,
      delivery_type: '送货',
      evaluated_state: isDone ? '待评价' : '未评价',
      create_user: 'S2001',
      create_time,
    },
    bundle: {
      ...(isTaken && { ...carriedByVeteran, dispatch_time: day(offset, '08:10') }),
      ...(isDone && { completion_time: day(offset, '08:20') }),
      package_code,
      state,
      package_type: isTaken ? '派单' : '抢单',
      depot_name: '校园超市库房',
      delivery_area: '东区宿舍',
      regional_attributes: '男',
      order_quantity: 1,
      goods_number: 2,
      order_volume: 1800,
      order_weight: 1,
      remuneration: '3.00',
      start_time: day(offset, '08:00'),
      end_time: day(offset, '21:00'),
      create_time,
    },
    history: remarks
      .slice(0, isDone ? 3 : isTaken ? 2 : 1)
      .map((remark, index) => ({ parcel_code, remark, create_time: day(offset, `08:${index}0`) })),
  }
}
