import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_oa_pubinfo_addrbook_info:
      | 'name' | 'gender' | 'department' | 'person_id' | 'dept_number' | 'cellphone_no' | 'phone_no' | 'email'
      | 'address' | 'photo_url'
    srv_stu_student_info_basic_year: 'enrollment_year'
    srv_oa_pubinfo_office_guide_info_count: 'info_category' | 'dept_name' | 'category_count'
    srv_oa_pubinfo_office_guide_info: 'guide_name' | 'info_category' | 'resume' | 'content'
    srv_oa_emergency_help_service_info: 'help_srv_type' | 'help_srv_name' | 'help_srv_phone'
    srv_oa_emergency_online_help_record: 'help_srv_id' | 'help_srv_name' | 'remark'
  }
}

/** A department, or a year or class in the same tree. */
export type Department = RowOf<'deptService'>
/** An entry of the address book. */
export type Entry = RowOf<'srv_oa_pubinfo_addrbook_info'>
export type Guide = RowOf<'srv_oa_pubinfo_office_guide_info'>
export type Category = RowOf<'srv_oa_pubinfo_office_guide_info_count'>
export type Duty = RowOf<'srv_oa_emergency_help_service_info'>
