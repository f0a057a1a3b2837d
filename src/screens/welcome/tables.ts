declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_arrived_info: 'arrived_no' | 'arrived_place'
    srv_stu_new_register_record:
      | 'uid' | 'remark' | 'school_year' | 'register_type' | 'staff_id' | 'step_id' | 'register_time'
      | 'register_status'
    srv_public_family_member:
      | 'fk_identity_no' | 'full_name' | 'relationship' | 'is_urgent_contact' | 'occupation' | 'telephone'
      | 'postal_address'
    srv_public_school_information_table: 'school_name' | 'school_description'
    srv_stu_new_register_step:
      | 'step_serial_no' | 'step_sequence' | 'registe_year' | 'step_name' | 'type' | 'postion_description'
      | 'description'
  }
}

export {}
