// A dispatch assigns one vehicle and one driver to an application.
import {
  after,
  finder,
  hidden,
  input,
  parts,
  plainAdd,
  plainDetail,
  plainList,
  plainUpdate,
  readonly,
  recordsOf,
  reset,
  sent,
  text,
} from '../../runtime'
import { addForm, editForm, must, quantity, remark, starred } from './fleet'

const columns = {
  car_apply_no: input('用车申请编号'),
  use_car_no: input('派车单号'),
  vehicle_no: input('车辆编号'),
  license_plate_no: finder('车牌号', recordsOf('srv_rear_car_config', 'license_plate_no'), {
    fieldsMap4Finder: {
      vehicle_no: 'vehicle_no',
      model: 'models',
      nuclear_weight: 'nuclear_weight',
      nuclear_load: 'nuclear_load',
    },
  }),
  models: input('车型'),
  nuclear_weight: input('核载重量(吨)'),
  nuclear_load: input('核载人数(人)'),
  driver_no: input('司机编号'),
  driver_name: finder('司机名称', recordsOf('srv_rear_driver_config', 'person_name'), {
    fieldsMap4Finder: { driver_no: 'driver_no' },
  }),
  remark,

  // The server reads these from the vehicle and the driver.
  f_vehicle_no: input('车辆编号'),
  f_license_plate_no: input('车牌号'),
  s_driver_no: input('司机编号'),
  user_disp: text('司机名称'),
  telephone: text('电话'),
  driver_old: text('驾龄(年)'),
}
const family = { service: 'srv_rear_car_send', columns }

const car = ['car_apply_no', 'use_car_no', 'f_license_plate_no', 'models'] as const
const driver = ['user_disp', 'telephone', 'driver_old'] as const

export const carSendList = plainList({
  ...family,
  title: '派车管理',
  add: 'carSendAdd',
  detail: 'carSendDetail',
  filters: [
    'use_car_no',
    'f_vehicle_no',
    'f_license_plate_no',
    'models',
    'nuclear_weight',
    's_driver_no',
    'driver_name',
  ],
  card: {
    head: 'license_plate_no',
    badge: 'proc_state',
    second: ['driver_name', after('载核人数:', 'nuclear_load')],
    foot: [after('派车单号:', 'use_car_no'), 'models'],
  },
  actions: { reset },
})

export const dispatchesOfApplication = (caption?: string) =>
  parts({
    ...family,
    caption,
    by: { car_apply_no: 'car_apply_no' },
    detail: 'carSendDetail',
    card: { lines: [...car, ...driver] },
  })

export const carSendAdd = plainAdd({
  ...family,
  ...addForm,
  title: '派车管理新增',
  fields: [
    'car_apply_no',
    'use_car_no',
    'vehicle_no',
    ['license_plate_no', starred],
    ['models', must({ maxlength: 100 })],
    ['nuclear_weight', must(quantity)],
    ['nuclear_load', must({ maxlength: 11 })],
    ['driver_no', hidden],
    ['driver_name', starred],
    'remark',
  ],
  actions: { apply: { name: 'add', confirm: '是否确认提交?', then: [] } },
})

export const carSendDetail = plainDetail({
  ...family,
  title: '派车管理详情',
  fields: [...car, 'nuclear_weight', 'nuclear_load', ...driver, 'remark'],
  actions: {
    add: { label: '添加出车信息', place: 'button', link: { url: 'carOutAdd' } },
    select: { label: '查看出车信息', place: 'button', look: 'outline', link: { url: 'carOutList' } },
  },
})

export const carSendUpdate = plainUpdate({
  ...family,
  ...editForm,
  title: '派车管理编辑',
  fields: [
    'use_car_no',
    ['vehicle_no', readonly, sent],
    'license_plate_no',
    'models',
    'nuclear_weight',
    'nuclear_load',
    ['driver_no', readonly, sent],
    'driver_name',
  ],
})
