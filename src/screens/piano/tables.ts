import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_tch_piano_reserve_time_unit_info:
      | 'piano_no' | 'use_date' | 'hour' | 'time_unit' | 'user_state' | 'apply_person'
    srv_tch_piano_reserve_time_unit_info_detail:
      | 'piano_no' | 'piano_name' | 'build_name' | 'tier' | 'is_pro' | 'lock_phy_addr'
      | 'concentrator_phy_addr' | 'use_date' | 'hour' | 'time_unit' | 'user_state' | 'apply_person'
      | 'apply_reason' | 'room_code' | 'real_name' | 'user_code' | 'user_type' | 'dept_name' | 'class_name'
    srv_tch_piano_reserve_time_unit_info_detail_group:
      | 'piano_no' | 'piano_name' | 'build_name' | 'tier' | 'is_pro' | 'lock_phy_addr'
      | 'concentrator_phy_addr' | 'use_date' | 'o_state'
    srv_compute_lock_password:
      | 'hexAddress' | 'lockAddress' | 'startTime' | 'overTime' | 'decodeDate' | 'userNumner' | 'timeUnit'
      | 'pianoNo'
    srv_tch_piano_reserve_time_unit_info_order_time: 'order_time' | 'use_date' | 'apply_person'
    srv_tch_piano_room_apply_time: 'apply_time' | 'today' | 'person_no'
    srv_tch_piano_room_apply: Tables['srv_tch_piano_room_use_record']
    srv_tch_piano_room_price_set: 'pianoroom_no' | 'use_begin' | 'use_end' | 'price'
    srv_tch_piano_room_info_basic:
      | 'piano_no' | 'piano_name' | 'build_name' | 'tier' | 'is_pro' | 'lock_phy_addr'
      | 'concentrator_phy_addr'
    srv_stu_student_class: 'uid' | 'dept_name' | 'class_name'
    sy_sys_proc_role_user: 'user_number' | 'proc_no' | 'step_no'
    srv_tch_piano_room_apply_money:
      | 'person_no' | 'pianoroom_no' | 'today' | 'use_begin' | 'use_end' | 'apply_reason'
      | 'consumption_amount' | 'piano_name' | 'real_name' | 'user_code' | 'user_type' | 'dept_name'
      | 'class_name'
    srv_tch_piano_room_use_record:
      | 'person_no' | 'pianoroom_no' | 'today' | 'use_begin' | 'use_end' | 'apply_reason'
      | 'consumption_amount' | 'payment_state'
  }
}

/** One hour of a piano room on one day. */
export interface Hour extends RowOf<'srv_tch_piano_reserve_time_unit_info_detail'> {
  /** Whether the hour is over. Only set for today. */
  overState?: '过期' | '未过期'
}
/** An application for an hour. */
export type Application = RowOf<'srv_tch_piano_room_apply_money'>
/** The use of a room: the user, the hour and the reason. */
export type Use = RowOf<'srv_tch_piano_room_use_record'>
