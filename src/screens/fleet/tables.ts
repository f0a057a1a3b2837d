import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_car_send_daytime:
      | 'start_date' | 'end_date' | 'use_start' | 'use_end' | 'vehicle_no' | 'driver_no'
    srv_rear_car_send:
      | 'user_id' | 'use_cause' | 'dept_name' | 'vehicle_no' | 'license_plate_no' | 'nuclear_weight' | 'nuclear_load' | 'driver_no' | 'models'
      | 'driver_name' | 'car_apply_no' | 'use_car_no'
  }
}

/** A dispatch, with the time during which its vehicle and its driver are busy. */
export type Dispatch = RowOf<'srv_rear_car_send_daytime'>
