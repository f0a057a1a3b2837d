import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_hep_coldmeter_balance:
      | 'user_number' | 'meter_no' | 'room_name' | 'price' | 'unit' | 'amount'
      | 'use_total_amount'
    srv_rear_hep_hotmeter_balance_app:
      | 'user_number' | 'meter_no' | 'room_name' | 'price' | 'unit' | 'balance' | 'card_no' | 'bind_status'
      | 'meter_address' | 'hub_address'
    srv_rear_hep_electricmeter_balance_app:
      | 'user_number' | 'meter_no' | 'room_name' | 'price' | 'unit' | 'balance'
    srv_rear_hep_electricmeter_balance_app_staff: Tables['srv_rear_hep_electricmeter_balance_app']
    srv_rear_hep_meter_cfg: 'meter_no' | 'uid' | 'water_switch_status'
    srv_meter_real_time: 'meter_no' | 'read_type' | '阀门状态' | '用户号'
    srv_meter_valve_control: 'meter_no' | 'state'
    srv_hotmeter_bind: 'user_number' | 'card_no'
    srv_rear_hep_hotmeter_record: 'read_time' | 'use_amount' | 'unit_price' | 'use_money' | 'balance'
    srv_rear_hep_electricmeter_record: 'meter_no' | 'read_time' | 'active_degree' | 'price' | 'balance'
    srv_rear_hep_coldmeter_record: 'meter_no' | 'read_time' | 'use_total_amount' | 'price' | 'amount'
    srv_user_recharge:
      | 'user_number' | 'read_time' | 'recharge_amonut' | 'building_name' | 'layer_no' | 'dormitory_name'
  }
}

/** What is left on a meter: tons of cold water, yuan for the others. */
export type Balance = RowOf<'srv_rear_hep_coldmeter_balance' | 'srv_rear_hep_hotmeter_balance_app'>
/** A use of hot water, a reading of another meter, or a payment. */
export interface Entry extends RowOf<
  | 'srv_rear_hep_hotmeter_record'
  | 'srv_rear_hep_electricmeter_record'
  | 'srv_rear_hep_coldmeter_record'
  | 'srv_user_recharge'
> {
  /** The use since the previous reading. */
  daily_consumption?: number
}
