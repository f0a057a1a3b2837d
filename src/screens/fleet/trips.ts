// The trips that a dispatched vehicle has made: who took it out and brought it back, when, and at which mileage.
import { eq, type Row } from '../../backend/records'
import {
  datetime,
  finder,
  fromTo,
  hidden,
  input,
  people,
  plainAdd,
  plainDetail,
  plainList,
  reset,
  type Scope,
} from '../../runtime'
import { addForm, must, quantity, remark } from './fleet'

const columns = {
  // Holds the application's number, not the dispatch's own `use_car_no`.
  use_car_no: input('用车编号'),
  car_out_no: input('出车编号'),
  vehicle_no: input('车辆编号'),
  license_plate_no: input('车牌号'),
  out_driver_no: input('出车司机编号'),
  out_driver_name: input('出车司机'),
  out_time: datetime('出车时间'),
  out_mileage: input('出车里程数（公里）'),
  back_driver_no: input('还车司机编号'),
  back_driver_name: input('还车司机'),
  back_time: datetime('还车时间', undefined, { notBefore: 'out_time' }),
  back_mileage: input('还车里程数（公里）'),
  // Stores the name, because the list shows the stored value.
  vehicle_rummager: finder('车况检查人', { ...people, valueList: ['user_disp'] }),
  remark,
}
const family = { service: 'srv_rear_car_out', columns }

/** The first columns of a card and of the detail. */
const trip = [
  'use_car_no',
  'car_out_no',
  'license_plate_no',
  'out_driver_name',
  'out_time',
  'out_mileage',
  'back_driver_name',
  'back_time',
  'back_mileage',
] as const

/** Returns the dispatch if its detail opened this screen, else an empty row. */
const dispatchOf = (params: Row): Row => params.previousPage?.mainModel ?? {}

/** Only lists the trips of the dispatch, unless the user filters by application or vehicle. */
const ofDispatch = (colName: 'use_car_no' | 'license_plate_no', column: string) => ({
  optional: ({ ctrl: { filters }, params }: Pick<Scope, 'ctrl' | 'params'>) =>
    filters.use_car_no || filters.license_plate_no ? undefined : eq(colName, dispatchOf(params)[column]),
})

const [outTime, backTime] = fromTo('out_time', 'back_time')

export const carOutList = plainList({
  ...family,
  columns: { ...columns, use_car_no: input('用车申请编号') },
  title: '出车管理',
  detail: 'carOutDetail',
  where: [ofDispatch('use_car_no', 'car_apply_no'), ofDispatch('license_plate_no', 'license_plate_no')],
  filters: [
    ['use_car_no', { label: '用车编号' }],
    'vehicle_no',
    'license_plate_no',
    'out_driver_no',
    outTime,
    'out_mileage',
    'back_driver_no',
    'back_driver_name',
    backTime,
    'back_mileage',
    'vehicle_rummager',
  ],
  card: { lines: [...trip, 'vehicle_rummager'] },
  actions: { reset },
})

export class carOutAdd extends plainAdd({
  ...family,
  ...addForm,
  title: '出车管理新增',
  fields: [
    'car_out_no',
    ['license_plate_no', hidden],
    'out_driver_name',
    'use_car_no',
    ['out_mileage', must(quantity), { label: '出车里程数(公里)' }],
    ['out_time', must()],
    'back_driver_name',
    ['back_mileage', must(quantity), { label: '还车里程数(公里)' }],
    ['back_time', must()],
    'vehicle_rummager',
  ],
}) {
  /** Copies the opener's values once. A `prefill` would fill them in again when the opener rereads its record. */
  protected override extendInit() {
    const { car_apply_no, license_plate_no, driver_name } = dispatchOf(this.navParams.data)
    Object.assign(this.record, { use_car_no: car_apply_no, license_plate_no, out_driver_name: driver_name })
  }
}

export const carOutDetail = plainDetail({
  ...family,
  title: '出车管理详情',
  fields: [...trip, 'remark'],
})
