// Which columns the servers' tables have, so that a misspelt service or column does not compile.

/**
 * Column names by service, without "_select". An area adds the tables that it reads or writes:
 * `declare module '../../backend/tables' { interface Tables { … } }`.
 */
// prettier-ignore
export interface Tables {
  deptService:
    | 'dept_number' | 'dept_name' | 'dept_full_name' | 'parent_number' | 'parent_name' | 'path'
    | 'path_name' | 'dept_level' | 'is_leaf' | 'dept_class' | 'dept_type' | 'dept_heads' | 'dept_tel'
    | 'app_show' | 'dept_introduction'
  srv_qvfile_service: 'file_no' | 'src_name' | 'fileurl' | 'text'
  srv_sys_public_receive_user: 'fk_id' | 'user_number' | 'info_status' | 'request_id' | 'biz_status'
  srv_stu_new_register_set: 'state' | 'start_time' | 'end_time' | 'notes'
  srv_public_calendar_semester_setting: 'begin_time' | 'end_time' | 'semester_title' | 'current_use'
  srv_user_disp: 'uid' | 'user_number' | 'user_disp' | 'query_str'
  srv_public_calendar_time_plan_setting:
    | 'begin_time' | 'end_time' | 'plan_title' | 'plan_type' | 'sch_year'
  userService:
    | 'uid' | 'user_number' | 'user_disp' | 'real_name' | 'gender' | 'user_type' | 'dept_name'
    | 'dept_number' | 'mobile' | 'email' | 'id_card' | 'photo_url' | 'card_sid' | 'card_no'
  srv_user_public_info: Exclude<Tables['userService'], 'id_card'>
  srv_stu_student_info_basic_one:
    | 'uid' | 'user_number' | 'student_no' | 'ksh' | 'name' | 'person_name' | 'gender' | 'nation'
    | 'identity_no' | 'birth_date' | 'dept_name' | 'department_id' | 'major_id' | 'major_name' | 'class_id'
    | 'class_name' | 'enrollment_year' | 'dormitory_id' | 'room_name' | 'dormitory_bed_no' | 'phone_card'
    | 'headmaster_name' | 'counselor_name' | 'home_phone' | 'homep_hone' | 'email' | 'qq' | 'photo_url' | 'img_url'
  srv_stu_student_info_basic: Tables['srv_stu_student_info_basic_one']
  srv_public_person_info_basic_one:
    | 'uid' | 'user_number' | 'identity_type' | 'identity_no' | 'person_name' | 'gender' | 'homep_hone'
    | 'email' | 'qq' | 'native_place' | 'mobile_phone' | 'height' | 'weight' | 'blood_type'
  srv_public_person_info_basic: Tables['srv_public_person_info_basic_one']
  srv_stu_class_info_basic:
    | 'class_no' | 'class_name' | 'major_id' | 'major_name' | 'department_id' | 'dept_name'
    | 'enrollment_year' | 'class_id'
  srv_tch_bscinfo_major_info:
    | 'major_no' | 'major_name' | 'dept_name' | 'mgmt_dept_id' | 'img_url' | 'major_introduce' | 'app_view'
  srv_to_be_done: 'is_finsh'
  srv_to_be_done_t:
    | 'proc_name' | 'service' | 'round' | 'is_finsh' | 'step_no' | 'handler' | 'proc_name_ch' | 'title'
    | 'content' | 'proc_status' | 'pri_level' | 'real_name'
  srv_proc_instance_service: 'proc_name' | 'service' | 'round' | 'is_finsh' | 'step_no' | 'handler'
  srv_proc_record_service:
    | 'step_no' | 'step_name' | 'proc_result' | 'remark' | 'signature_url' | 'user_number' | 'user_disp'
  srv_approval_proc_img: 'step_no'
  srv_proc_engine_service: 'proc_name' | 'step_no' | 'biz_add_service'
  srv_user_service: 'service_interface_name'
  srv_sys_dictionary: 'type' | 'parent' | 'value' | 'dic_item_ch'
  srv_sys_send_message: 'phone_no'
  srv_sys_proc_node_user: 'user_number'
  srv_sys_proc_basics: 'proc_name'
  user_forget_password: 'user_number' | 'mobile'
  srv_app_version_control:
    | 'app_name' | 'version_name' | 'version_content' | 'version_force_update' | 'version_support_system'
    | 'fileurl'
  /** Stands for every name that `anyTable` lets through. */
  'any table': string
}

export type Service = keyof Tables

/** Columns that the server keeps for every table, so that nobody has to declare them. */
export type Known<Name extends string> =
  Name | 'id' | 'proc_instance_no' | 'biz_no' | 'proc_state' | 'create_user' | 'create_time'

export type ColumnOf<Of extends Service> = Known<Tables[Of]>

/** What a column can hold; undefined if the row lacks it. */
export type Value = string | number | null | undefined

/** A row of a service: `RowOf<'userService'>`. Any column can be null, missing, a number or a text. */
export type RowOf<Of extends Service> = Cells<ColumnOf<Of>>

/**
 * A row of which only these columns are known, whatever its service: `Cells<'goods_name' | 'dish_name'>`. The type of `id`
 * leaves out null, which some rows have there, because Vue's `key` takes none.
 */
export type Cells<Name extends string> = { [Column in Name]?: Column extends 'id' ? string | number : Value }

/** The type of the data to write. If the service lacks one of its columns, the compiler error names that column. */
export type Written<Of extends Service, Data> = [Strange<Of, Data>] extends [never]
  ? Data
  : RowOf<Of> & { [Column in Strange<Of, Data> as `${Of} has no column "${Column}"`]: never }

type Strange<Of extends Service, Data> = Exclude<keyof Data & string, ColumnOf<Of> | 'child_data_list'>

/** For a service whose name is only known at run time. Its columns are not checked. */
export const anyTable = (service: string) => service as 'any table'
