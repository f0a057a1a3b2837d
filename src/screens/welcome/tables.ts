import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_stu_dormitory_info_basic:
      | 'house_id' | 'room_name' | 'building_name' | 'building_layer' | 'house_num' | 'house_state'
      | 'dormitory_state' | 'distribution_sex' | 'is_class_blend' | 'is_major_blend' | 'is_department_blend'
      | 'enrollment_year' | 'fin_no' | 'class_id' | 'major_name' | 'remark'
    srv_stu_dormitory_info_basic_student: 'uid' | 'dormitory_id' | 'dormitory_bed_no'
    srv_stu_dormitory_upd_payable: 'uid' | 'chargeYear' | 'enrollmentYear' | 'finNo' | 'finType'
    srv_stu_dormitory_bed_num: 'house_id' | 'house_num' | 'bed_num'
    srv_stu_new_entrance_info_app:
      | 'uid' | 'accompanying_number' | 'arrived' | 'arrival_time' | 'vehicle_type' | 'train_no' | 'remark'
      | 'address' | 'clothes_size' | 'shoe_size'
    srv_public_bank_account: 'fk_identity_no' | 'bank_category' | 'bank_account' | 'open_bank'
    srv_stu_new_register_charge_teacher: 'staff_id' | 'step_id' | 'step_serial_no' | 'verification_code'
    srv_welcome_app_perfect_verification: 'uid'
    srv_rear_arrived_info: 'arrived_no' | 'arrived_place'
    srv_stu_new_register_record:
      | 'uid' | 'remark' | 'school_year' | 'register_type' | 'staff_id' | 'step_id' | 'register_time'
      | 'register_status' | 'step_no'
    srv_public_family_member:
      | 'fk_identity_no' | 'full_name' | 'relationship' | 'is_urgent_contact' | 'occupation' | 'telephone'
      | 'postal_address' | 'other_contact' | 'healthy_status' | 'work_unit' | 'email'
    srv_public_school_information_table: 'school_name' | 'school_description'
    srv_stu_new_register_step:
      | 'step_serial_no' | 'step_sequence' | 'registe_year' | 'step_name' | 'type' | 'postion_description'
      | 'description'
  }
}

export type Dormitory = RowOf<'srv_stu_dormitory_info_basic'>
export type FreeBed = RowOf<'srv_stu_dormitory_bed_num'>
/** The address, sizes and arrival trip of a new student. */
export type Entrance = RowOf<'srv_stu_new_entrance_info_app'>
export type Bank = RowOf<'srv_public_bank_account'>
export type FamilyMember = RowOf<'srv_public_family_member'>
/** The member of staff who confirms an on-site step, and the verification code. */
export type Station = RowOf<'srv_stu_new_register_charge_teacher'>
export type Place = RowOf<'srv_rear_arrived_info'>
