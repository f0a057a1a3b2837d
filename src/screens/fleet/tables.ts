declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_car_send_daytime: 'start_date' | 'end_date'
    srv_rear_car_send:
      | 'vehicle_no' | 'license_plate_no' | 'nuclear_weight' | 'nuclear_load' | 'driver_no' | 'models'
      | 'driver_name' | 'car_apply_no' | 'use_car_no'
  }
}

export {}
