// The school's drivers, each taken from the staff directory.
import type { RowOf } from '../../backend/tables'
import { phone } from '../../campus/people/phone'
import {
  date,
  finder,
  hidden,
  input,
  picture,
  plainAdd,
  plainDetail,
  plainUpdate,
  recordsOf,
} from '../../runtime'
import { addForm, editForm, must, remark, starred } from './fleet'
import { fleetList } from './fleetList'

declare module '../../backend/events' {
  interface Events {
    /** The driver on which "分配" was tapped, and the application that gets them. */
    to_carApproval_deviceInfo: Driver & { car_apply_no: unknown }
  }
}

const columns = {
  img_url: picture('图片'),
  driver_no: input('司机编号'),
  // Holds the `uid` of the member of staff; the name is in `person_name`.
  driver_name: finder('司机姓名', recordsOf('srv_hr_staff_info_basic', 'uid', 'person_name'), {
    fieldsMap4Finder: {
      person_name: 'person_name',
      birth_date: 'birth_date',
      native_place: 'native_place',
      personnel_status: 'personnel_status',
      entry_date: 'induction_date',
      mobile_phone: 'telephone',
      fk_identity_no: 'card_no',
    },
  }),
  person_name: input('司机姓名'),
  birth_date: date('出生年月'),
  card_no: input('身份证号码'),
  native_place: input('籍贯'),
  telephone: input('电话', undefined, { inputType: 'tel' }),
  engross: input('占用显示'),
  personnel_status: input('司机状态'),
  induction_date: date('入职时间'),
  driver_old: input('驾龄(年)'),
  driver_type: input('驾照类型'),
  remark,
}
const family = { service: 'srv_rear_driver_config', columns }

declare module '../../backend/tables' {
  interface Tables {
    srv_rear_driver_config: keyof typeof columns
  }
}

export type Driver = RowOf<'srv_rear_driver_config'>

const person = ['person_name', 'birth_date', 'card_no', 'native_place', 'telephone'] as const
const career = ['personnel_status', 'induction_date', 'driver_old', 'driver_type'] as const

export const driverList = fleetList({
  ...family,
  title: '司机信息',
  add: 'driverAdd',
  detail: 'driverDetail',
  filters: ['driver_no', ...person, 'engross', ...career],
  key: 'driver_no',
  event: 'to_carApproval_deviceInfo',
  shown: {
    head: 'person_name',
    badge: 'personnel_status',
    second: 'telephone',
    defaultImg1: 'assets/img/user.png',
  },
})

export const driverAdd = plainAdd({
  ...family,
  ...addForm,
  title: '司机信息新增',
  fields: [
    ['driver_no', must()],
    ['driver_name', starred],
    ['person_name', hidden],
    'birth_date',
    [
      'card_no',
      must({ pattern: { regex: String.raw`\d{15}(\d\d[0-9xX])?`, words: '15位或18位身份证号码' } }),
    ],
    'native_place',
    ['telephone', must({ pattern: phone })],
    ['personnel_status', hidden],
    'induction_date',
    'driver_old',
    'driver_type',
    'remark',
  ],
  // A driver without a name could never be assigned.
  actions: { apply: { check: ({ record }) => !record.driver_name && '必须选择司机！' } },
})

export const driverDetail = plainDetail({
  ...family,
  title: '司机信息详情',
  fields: ['driver_no', ...person, ...career, 'remark'],
})

export const driverUpdate = plainUpdate({
  ...family,
  ...editForm,
  title: '司机信息编辑',
  fields: ['img_url', 'driver_no', ...person, ...career, 'remark'],
})
