// The consumption and the payments of a meter: one definition for all four screens.
import { asc, desc, eq } from '../../backend/records'
import { plainList, text, type Expression } from '../../runtime'
import type { Kind } from './kinds'
import RecordGroup from './RecordGroup.vue'
import { coldWaterSheets, electricitySheets, hotWaterSheets, rechargeSheets, type SheetsOf } from './sheets'

const columns = {
  user_number: text(),
  read_time: text(),
  meter_type: text(),
  recharge_status: text(),
  building_name: text(),
  layer_no: text(),
  dormitory_name: text(),
}

const hasHardware: Expression<boolean, never> = ({ ctrl }) => !!ctrl.api.thirdUrl

function records(title: string, kind: Kind, service: string, sheetsOf: SheetsOf) {
  return plainList({
    title,
    service,
    columns,
    modle: 'third',
    enableExpr: hasHardware,
    where: [({ user }) => eq('user_number', user.user_number)], // by which the server finds the user's rooms
    // One page has room for a month, so that its sums show at once. Hot water has several rows a day, the others one.
    pageSize: kind === '热水表' ? 200 : 40,
    card: RecordGroup,
    tabs: {
      'consume-recording': {
        label: '消费记录',
        orders: [desc('read_time')],
        transform: ({ rows, isComplete }) => sheetsOf(rows, isComplete),
      },
      'recharge-recording': {
        label: '缴费记录',
        service: 'srv_user_recharge',
        where: [eq('meter_type', kind), eq('recharge_status', '充值成功')],
        orders: [asc('building_name'), asc('layer_no'), asc('dormitory_name'), desc('create_time')],
        transform: ({ rows, isComplete }) =>
          rechargeSheets(rows, isComplete, kind === '电表' ? '号楼' : '楼'),
      },
    },
  })
}

export const hotwaterMeterManagementList = records(
  '热水卡明细详情',
  '热水表',
  'srv_rear_hep_hotmeter_record',
  hotWaterSheets,
)
export const coldWaterMeterManagementList = records(
  '冷水卡明细详情',
  '冷水表',
  'srv_rear_hep_coldmeter_record',
  coldWaterSheets,
)
export const electornicMeterManagementList = records(
  '电卡明细详情',
  '电表',
  'srv_rear_hep_electricmeter_record',
  electricitySheets,
)
export const electornicMeterManagementStaffList = electornicMeterManagementList
