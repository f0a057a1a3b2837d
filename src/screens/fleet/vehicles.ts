// The school's vehicles.
import type { RowOf } from '../../backend/tables'
import {
  allOf,
  datetime,
  hidden,
  input,
  picture,
  plainAdd,
  plainDetail,
  plainUpdate,
  select,
} from '../../runtime'
import { addForm, editForm, must, quantity, remark } from './fleet'
import { fleetList } from './fleetList'

declare module '../../backend/events' {
  interface Events {
    /** The vehicle on which "分配" was tapped, and the application that gets it. */
    to_carApproval_carInfo: Vehicle & { car_apply_no: unknown }
  }
}

const facts = {
  brand: input('品牌'),
  model: input('型号'),
  displacement: input('排量（升）'),
  license_plate_no: input('车牌号'),
  driving_license_no: input('行驶证号码'),
  nuclear_weight: input('核载重量（吨）'),
  nuclear_load: input('核载人数（人）'),
  purchase_price: input('购置价格（万）'),
  state: select('车辆状态', ['空闲', '占用', '维修', '报废']),
  vehicle_type: select('车辆类型', ['大巴', '小型客车', '中巴']),
  acquisition_time: datetime('购置时间'),
}

const columns = {
  img_url: picture('图片'),
  vehicle_no: input('车辆编号'),
  ...facts,
  remark,
}
const family = { service: 'srv_rear_car_config', columns }

declare module '../../backend/tables' {
  interface Tables {
    srv_rear_car_config: keyof typeof columns
  }
}

export type Vehicle = RowOf<'srv_rear_car_config'>

export const carList = fleetList({
  ...family,
  title: '车辆信息',
  add: 'carAdd',
  detail: 'carDetail',
  filters: allOf(facts),
  key: 'license_plate_no',
  event: 'to_carApproval_carInfo',
  shown: {
    head: 'license_plate_no',
    badge: 'vehicle_type',
    second: 'state',
    defaultImg1: 'assets/rear/mall/car.png',
  },
})

export const carAdd = plainAdd({
  ...family,
  ...addForm,
  title: '车辆信息新增',
  fields: [
    ['brand', must({ maxlength: 50 })],
    ['model', must()],
    'displacement',
    ['license_plate_no', must()],
    'driving_license_no',
    ['nuclear_weight', must(quantity)],
    ['nuclear_load', must()],
    'purchase_price',
    'state',
    'vehicle_type',
    ['acquisition_time', must({ messages: { required: '购置时间必须输入' } })],
    'remark',
  ],
})

export const carDetail = plainDetail({
  ...family,
  title: '车辆信息详情',
  fields: ['vehicle_no', ...allOf(facts), 'remark'],
})

export const carUpdate = plainUpdate({
  ...family,
  ...editForm,
  title: '车辆信息编辑',
  fields: [['img_url', hidden], ['vehicle_no', hidden], ...allOf(facts), 'remark'],
})
