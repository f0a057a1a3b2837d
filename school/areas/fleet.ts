// The fleet: vehicles, drivers, applications for a car, their dispatches and trips.
import { day, menu, numbered, portrait, Refusal, valueOf, type Area, type Ask } from '../area'
import { isDriverFor, isFleetStaff, isStaff, namedIn } from '../owners'
import type { Row } from '../query'
import type { School } from '../school'
import type { SchoolInfo } from '../schools'
import { applicationOf } from '../workflow'
import { staff } from './accounts'

const vehicles = 'srv_rear_car_config'
const drivers = 'srv_rear_driver_config'
const applications = 'srv_rear_car_apply'
const dispatches = 'srv_rear_car_send'
const trips = 'srv_rear_car_out'

const directory = staff
  .filter(([number]) => number.startsWith('T'))
  .map(([number, person_name, gender, , mobile_phone, fk_identity_no], index) => ({
    uid: number.slice(1),
    person_name,
    mobile_phone,
    fk_identity_no,
    birth_date: fk_identity_no.replace(/^.{6}(....)(..)(..).*/, '$1-$2-$3'),
    native_place: '临江市',
    entry_date: `${2008 + index}-09-01`,
    personnel_status: '100-在本单位任职',
    photo_url: portrait(index, gender),
  }))

const firstVehicles = [
  ['临A·10001', '远行', 'YX6120', '大巴', '5.5', '45', '空闲'],
  ['临A·10002', '远行', 'YX6700', '中巴', '2.5', '18', '空闲'],
  ['临A·10003', '江风', 'JF7', '小型客车', '0.6', '6', '空闲'],
  ['临A·10004', '江风', 'JF4', '小型客车', '0.4', '4', '维修'],
].map(([license_plate_no, brand, model, vehicle_type, nuclear_weight, nuclear_load, state], index) => ({
  ...{ license_plate_no, brand, model, vehicle_type, nuclear_weight, nuclear_load, state },
  vehicle_no: numbered('CL', index + 1),
  displacement: ['8.4', '3.0', '2.0', '1.6'][index],
  purchase_price: ['68', '32', '21.5', '13.8'][index],
  driving_license_no: `99010000${4101 + index}`,
}))

const firstDrivers = directory
  .filter(({ uid }) => ['1005', '1007'].includes(uid))
  .map(({ uid, mobile_phone, fk_identity_no, entry_date, photo_url, ...person }, index) => ({
    ...person,
    driver_no: numbered('SJ', index + 1),
    driver_name: uid,
    telephone: mobile_phone,
    card_no: fk_identity_no,
    induction_date: entry_date,
    img_url: photo_url,
    driver_old: String(18 - index * 6),
    driver_type: 'A1',
    engross: '占用',
  }))

const teacher = {
  number: 'T1001',
  name: '王老师',
  phone: '13800000001',
  dept_name: '信息中心',
  dept_no: 'D01',
}
const registrar = { number: 'T1003', name: '刘芳', phone: '13800000003', dept_name: '教务处', dept_no: 'D03' }

/** Applicant, reason, destination, day, from, until. The first two have a car, the third waits for one. */
const firstUses = [
  [teacher, '送学生参加技能竞赛', '市会展中心', 0, '07:30', '12:00'],
  [registrar, '接评估专家到校', '临江东站', 0, '14:00', '18:30'],
  [registrar, '走访实习基地', '高新区软件园', 0, '10:00', '16:00'],
  [teacher, '搬运旧服务器到仓库', '东校区仓库', 6, '13:30', '17:00', '待提交'],
] as const

export default ({ edition }: SchoolInfo): Area => ({
  tables: {
    srv_hr_staff_info_basic: directory.map((row) => ({ ...row })),
    [vehicles]: {
      rows: firstVehicles.map((row, index) => ({
        ...row,
        acquisition_time: day(-900 + index * 100, '10:00'),
        create_time: day(-30 - index, '10:00'),
      })),
      add: (row) => void (row.vehicle_no ||= numbered('CL', row.id)),
    },
    [drivers]: {
      rows: firstDrivers.map((row, index) => ({ ...row, create_time: day(-30 - index, '10:00') })),
      add: (row) => void (row.engross ||= '空闲'),
      secret: { card_no: (_, user) => isFleetStaff(user) }, // the identity number
    },
    [applications]: {
      rows: firstUses.map(([who, use_cause, destination, offset, from, until, state], index) => ({
        car_apply_no: numbered('YC', index + 1),
        create_user: who.number,
        user_id: who.number,
        dept_name: who.dept_name,
        dept_no: who.dept_no,
        vehicle_type: edition === 'tavro' ? '中型客车' : '中型客车（18人）',
        boarding_location: '行政楼前',
        destination,
        use_cause,
        use_weight: '1',
        use_load: '12',
        use_start: day(offset, from),
        use_end: day(offset, until),
        ...(edition === 'tavro' && {
          whether_within: '市内',
          apply_people: who.name,
          applicant_phone: who.phone,
        }),
        ...(edition === 'pelmo' && { user_name: who.name, user_phone: who.phone }),
        proc_state: state ?? (index < firstDrivers.length ? '完成' : '车队派车'),
        create_time: day(index - 4, '09:10'),
      })),
      add(row, { school }) {
        row.car_apply_no ||= numbered('YC', row.id)
        row.user_disp = school.account(row.user_id)?.user_disp ?? row.user_disp
      },
    },
    [dispatches]: {
      rows: firstDrivers.map(({ driver_no, person_name }, index) => {
        const { vehicle_no, license_plate_no, model, nuclear_weight, nuclear_load } = firstVehicles[index]!
        return {
          ...{ vehicle_no, license_plate_no, nuclear_weight, nuclear_load, driver_no },
          models: model,
          driver_name: person_name,
          car_apply_no: numbered('YC', index + 1),
          use_car_no: numbered('PC', index + 1),
          create_time: day(index - 3, '11:00'),
        }
      }),
      add(row) {
        if (!row.license_plate_no) throw new Refusal('车牌号不能为空')
        if (!row.driver_name) throw new Refusal('司机不能为空')
        row.use_car_no ||= numbered('PC', row.id)
      },
    },
    [trips]: {
      check: checkCar,
      rows: [
        {
          use_car_no: 'YC0001',
          car_out_no: 'CC0001',
          vehicle_no: 'CL0001',
          license_plate_no: '临A·10001',
          out_driver_no: 'SJ0001',
          out_driver_name: '孙伟',
          out_time: day(0, '07:30'),
          out_mileage: '48210',
          back_driver_no: 'SJ0001',
          back_driver_name: '孙伟',
          back_time: day(0, '11:50'),
          back_mileage: '48263.5',
          vehicle_rummager: '李四',
          create_time: day(0, '12:00'),
        },
      ],
    },

    userMenuService: [
      menu('用车申请', `carApply${edition[0]!.toUpperCase()}${edition.slice(1)}List`, 'carSport', place(720)),
      menu('车辆信息', 'carList', 'bus', { ...place(721), right: `${vehicles}_add` }),
      menu('司机信息', 'driverList', 'idCard', { ...place(722), right: `${drivers}_add` }),
      menu('派车管理', 'carSendList', 'navigate', { ...place(9), right: `${dispatches}_add` }),
    ],
  },

  services: {
    // Updates the joined columns before the table is read, so that filters can use them.
    [dispatches]({ school }) {
      for (const row of school.store.rows(dispatches)) Object.assign(row, joinedTo(row, school))
      return undefined
    },

    [`${dispatches}_daytime`](ask) {
      const { query, school } = ask
      const [start, end] = [timeOf(valueOf(query, 'start_date')), timeOf(valueOf(query, 'end_date'))]
      // After a refusal, the vehicle and the driver are free again.
      const busy = school.store.visible(dispatches, ask).flatMap((row) => {
        const { use_start, use_end, proc_state } = find(school, applications, 'car_apply_no', row)
        return proc_state === '拒绝' ? [] : [{ ...row, use_start, use_end }]
      })
      return {
        data: busy.filter(({ use_start, use_end }) => timeOf(use_start) <= end && timeOf(use_end) >= start),
      }
    },
  },

  processes: {
    'proc-rear-car-apply': {
      title: '用车申请',
      deputy: 'T1005', // only the fleet can assign cars
      about: 'use_cause',
      reasons: {
        待提交:
          '请写明需要的车型：服务器共有十二台，每台约三十公斤，还有两个机柜，普通客车装不下。如果需要人手帮忙搬运，也请写明人数。',
      },
      steps:
        edition === 'pelmo'
          ? { 1: '车队派车', 2: '部门审核', 3: '领导审批' }
          : { 1: '部门审核', 5: '车队派车' },
      onPass(instance, { query, school }) {
        if (instance.step_no !== (edition === 'pelmo' ? 1 : 5) || query.service_data?.length) return
        const { car_apply_no } = applicationOf(school, instance)!
        const hasCar = school.store.rows(dispatches).some((row) => row.car_apply_no === car_apply_no)
        if (!hasCar) throw new Refusal('请先选择车辆和司机')
      },
    },
  },

  rights: {
    [`${applications}_add`]: isStaff,
    [`${trips}_add`]: isStaff,
    ...Object.fromEntries(
      [vehicles, drivers, dispatches].flatMap((table) => [
        [`${table}_add`, isFleetStaff],
        [`${table}_update`, isFleetStaff],
      ]),
    ),
  },
})

/**
 * Only the car fleet, its driver and the user who has applied for a car can note its trips. `use_car_no` is the application's
 * number.
 */
function checkCar({ use_car_no }: Row, { user, school }: Ask) {
  const application = school.store.rows(applications).find((row) => row.car_apply_no === use_car_no)
  const isOwn =
    !!application &&
    (namedIn('create_user', 'user_id')(application, user) || isDriverFor(application, user, school))
  if (!isOwn && !isFleetStaff(user)) throw new Refusal('只能登记自己申请或驾驶的车辆')
}

const place = (app_seq: number) => ({ sys_name: 'REAR', app_seq, for: 'staff' }) as const

const timeOf = (text: unknown) => Date.parse(String(text).replaceAll('-', '/'))

function joinedTo(dispatch: Row, school: School): Row {
  const vehicle = find(school, vehicles, 'license_plate_no', dispatch)
  const driver = find(school, drivers, 'driver_no', dispatch)
  return {
    f_vehicle_no: vehicle.vehicle_no,
    f_license_plate_no: vehicle.license_plate_no,
    s_driver_no: driver.driver_no,
    user_disp: driver.person_name,
    telephone: driver.telephone,
    driver_old: driver.driver_old,
    proc_state: find(school, applications, 'car_apply_no', dispatch).proc_state,
  }
}

/** Returns the row that has the same value in this column as the dispatch, or an empty row. */
function find({ store }: School, table: string, column: string, dispatch: Row): Row {
  return store.rows(table).find((row) => row[column] === dispatch[column]) ?? {}
}
