// Which rows users can read. By default, they only read those that name them, and the applications that have come to them for
// a decision. Tables with a `secret` in `areas/` also have columns that not every reader of a row can see.
//
// Services that do more than read a table, such as those for payments, have their own checks in `areas/`. Everybody can read
// `srv_tch_classroom_take_up_info`, `srv_rear_mall_coupon_eshop`, `srv_flow_chart`, `srv_sys_proc_basics`, and for posts
// `srv_life_circle_theme_info_read`, `srv_life_circle_theme_info_list` and `srv_life_flea_market_goods_info_read`.
import { courierOf, isPartyOf } from './mall'
import { isDriverFor, isFleetStaff, isStaff, namedIn } from './owners'
import type { Row } from './query'
import type { School } from './school'
import { hasDecided, instanceOf, isWaitingFor } from './workflow'

/** Everybody who has signed in reads all rows of these tables, but files (`srv_qvfile_service`) only by their `file_no`. */
const open = names(`
  srv_app_version_control userMenuService srv_sys_dictionary srv_sys_param srv_qrcode_content srv_fin_net_pay_account
  srv_qvfile_service srv_public_school_information_table srv_oa_pubinfo_bulletin srv_oa_emergency_help_service_info
  srv_oa_pubinfo_office_guide_info srv_oa_pubinfo_office_guide_info_count
  srv_oa_pubinfo_advice_box_info srv_oa_pubinfo_advice_apply srv_oa_pubinfo_advice_reply

  userService srv_user_disp srv_user_public_info srv_oa_pubinfo_addrbook_info deptService srv_pay_qrcode_account_mgmt
  srv_stu_student_info_basic_one srv_stu_student_info_basic_year srv_stu_class_info_basic srv_tch_bscinfo_major_info

  srv_public_calendar_semester_setting srv_public_calendar_time_plan_setting srv_public_calendar_crs_time_setting
  srv_tch_current_tchweek srv_tch_timetable_dept srv_tch_current_week_class_schedule srv_tch_current_week_teacher_schedule
  srv_tch_current_week_teacher_schedule_detail srv_tch_current_week_personal_schedule_detail
  srv_tch_app_current_week_personal_schedule srv_tch_semester_class_schedule
  srv_tch_space_info srv_oa_meeting_meeting_room_use srv_oa_meeting_room_reserve_apply srv_asset_const_room_info
  srv_tch_piano_room_info_basic srv_tch_piano_room_price_set sy_sys_proc_role_user
  srv_tch_piano_reserve_time_unit_info srv_tch_piano_reserve_time_unit_info_detail
  srv_tch_piano_reserve_time_unit_info_detail_group srv_tch_piano_reserve_time_unit_info_order_time

  srv_stu_new_register_set srv_stu_new_register_step srv_stu_new_register_charge_teacher srv_rear_arrived_info
  srv_stu_dormitory_info_basic srv_stu_dormitory_bed_num

  srv_life_circle_info_basic srv_life_circle_theme_info srv_life_circle_theme_upvote
  srv_life_flea_market_goods_info srv_life_flea_market_goods_comment srv_life_flea_market_goods_upvote

  srv_rear_mall_merchant_info srv_rear_mall_goods_type srv_rear_mall_goods_info srv_rear_mall_goods_property
  srv_rear_mall_goods_property_config srv_rear_mall_goods_activities srv_rear_mall_goods_detail_coupon
  srv_rear_mall_evaluated_goods srv_rear_mall_pictures_manage srv_rear_mall_delivery_parcel_fund
  srv_rear_mall_delivery_region_set srv_rear_mall_depot_address

  srv_rear_order_merchant_info srv_rear_order_merchant_dishes srv_rear_order_merchant_dishes_flavor
  srv_rear_order_merchant_dish_evaluated srv_rear_order_user_evaluated
`)

/** These services only return what belongs to the user who asks. */
const own = names(`
  srv_user_service srv_to_be_done_t srv_task srv_mynotice_send srv_user_recharge srv_meter_real_time
  srv_rear_hep_meter_cfg srv_rear_hep_coldmeter_balance srv_rear_hep_coldmeter_record srv_rear_hep_hotmeter_balance_app
  srv_rear_hep_hotmeter_record srv_rear_hep_electricmeter_balance_app srv_rear_hep_electricmeter_balance_app_staff
  srv_rear_hep_electricmeter_record srv_rear_mall_delivery_courier_analysis
  srv_tch_piano_room_apply_time
`)

type Who = (row: Row, user: Row, school: School) => boolean

const staff: Who = (_, user) => isStaff(user)
const fleet: Who = (_, user) => isFleetStaff(user)
const courier: Who = (_, user, school) => !!courierOf(school, user)

const either =
  (...some: Who[]): Who =>
  (row, user, school) =>
    some.some((who) => who(row, user, school))
const staffOr = (column: string) => either(staff, namedIn(column))

/** Allows a row to the users who can read the one that it belongs to, such as the report with this invoice. */
const readersOf =
  (table: string, column: string, key = column): Who =>
  (row, user, school) =>
    school.store.visible(table, { user, school }, (whole) => String(whole[key]) === String(row[column]))
      .length > 0

const readersOfApplication: Who = (row, user, school) => {
  const { service } = instanceOf(school, row.proc_instance_no)!
  return readersOf(String(service), 'proc_instance_no')(row, user, school)
}

const author = namedIn('create_user')
/**
 * These columns name the people of a row: its author, the users for whom a colleague has written it, and those who carry it
 * out. Some hold a list: `{"data":[{"keyvalue":"T1001",…}]}`.
 */
const people =
  `create_user applicant applicant_id apply_user borrow_user contact_name operator_id request_user user_id
  using_user recepter accept_uid executor_uid user_d1 user_d2 user_d3 user_d4`.split(/\s+/)
const named: Who = (row, { user_number }) =>
  people.some(
    (column) => row[column] === user_number || String(row[column]).includes(`"keyvalue":"${user_number}"`),
  )
const approver: Who = ({ proc_instance_no }, user, school) =>
  !!proc_instance_no &&
  (isWaitingFor(instanceOf(school, proc_instance_no), user) || hasDecided(school, proc_instance_no, user))
const usual = either(named, approver)
const usualAndStaff = either(staff, usual)

const readers: Record<string, Who> = {
  // Processes
  srv_proc_instance_service: readersOfApplication,
  srv_proc_record_service: readersOfApplication,
  srv_sys_proc_node_user: readersOfApplication,

  // People
  srv_public_person_info_basic: namedIn('user_number'),
  srv_public_person_info_basic_one: namedIn('user_number'),
  srv_public_bank_account: namedIn('fk_identity_no'),
  srv_public_family_member: namedIn('fk_identity_no'),
  srv_information_collection_student_guardians: namedIn('stu_id'),
  srv_hr_staff_info_basic: fleet, // for the drivers
  srv_hr_attendance_day_report: namedIn('user_number'),
  srv_hr_attendance_info_record: readersOf('srv_hr_attendance_day_report', 'employee_id'),
  srv_fin_salary_info: namedIn('identity_no'),
  srv_fin_group_salary_info: (_, user) => user.dept_name === '财务处',

  // Students
  srv_stu_student_info_basic: staffOr('uid'),
  srv_stu_student_class: staffOr('uid'),
  srv_stu_daily_student_leave: either(staffOr('uid'), approver),
  srv_stu_new_entrance_info_app: staffOr('uid'),
  srv_stu_new_register_record: staffOr('uid'),
  srv_welcome_app_perfect_verification: staffOr('uid'),
  srv_rear_score_score_input: namedIn('student_no'),
  srv_rear_score_score_input_detail: namedIn('student_no'),
  srv_stu_aid_financially_green_apply: either(staffOr('uid'), approver),
  srv_fin_new_should_charge_amount: staffOr('uid'),
  srv_fin_new_should_charge_amount_spot: staffOr('uid'),
  srv_fin_new_actual_charge_amount: staffOr('uid'),
  srv_fin_set_major_charge_optional: staffOr('uid'),
  srv_fin_pay_exception: staffOr('uid'),
  srv_fin_student_pay_statics: staffOr('uid'),

  // The office
  srv_sys_public_receive_user: namedIn('user_number'),
  // The leaders to whom a request was sent.
  srv_oa_consult_request_info: either(usual, (request, { user_number }, { store }) =>
    store
      .rows('srv_sys_public_receive_user')
      .some((sent) => sent.request_id === request.id && sent.user_number === user_number),
  ),
  srv_oa_consult_reply_info: readersOf('srv_oa_consult_request_info', 'request_id', 'id'),
  srv_oa_repair_srv_repair_apply: usualAndStaff,
  srv_oa_meeting_meeting_apply: usualAndStaff,
  srv_oa_meeting_minutes_publish_apply: usualAndStaff,
  srv_oa_elec_doc_dispatching: usualAndStaff,
  srv_oa_elec_doc_templet: staff,
  srv_oa_sealmgmt_seal_info: staff,

  // Finance and cars
  // If the user writes an expense report for a colleague, they choose among the colleague's trips and loans.
  srv_oa_business_trip: usualAndStaff,
  srv_fin_borrow_money: usualAndStaff,
  srv_fin_expense_project: staff,
  srv_fin_expense_type: staff,
  srv_fin_expense_detail_list: readersOf('srv_fin_expense_report', 'mian_id', 'id'),
  srv_fin_procurement_apply: usualAndStaff,
  srv_fin_procurement_apply_list: readersOf('srv_fin_procurement_apply', 'apply_no'),
  srv_rear_car_apply: either(usual, fleet, isDriverFor),
  srv_rear_car_config: staff,
  srv_rear_car_send: staff,
  srv_rear_car_out: staff,
  srv_rear_driver_config: staff,

  // Piano rooms and gates
  srv_tch_piano_room_apply_money: staffOr('person_no'),
  srv_tch_piano_room_use_record: staffOr('person_no'),
  srv_acs_gatemachine_group_bind_record: namedIn('user_number'),

  // Orders and their delivery
  srv_pay_qrcode_trade_record_app: namedIn('user_number'),
  srv_rear_order_info_basic: namedIn('create_user', 'merchant_no'),
  srv_rear_order_info_details: namedIn('create_user', 'merchant_no'),
  // Couriers are notified of an order that still needs one of them. A tap on the notification opens the order.
  srv_rear_mall_order_basic: either(isPartyOf, readersOf('srv_rear_mall_delivery_parcel', 'order_code')),
  srv_rear_mall_order_details: readersOf('srv_rear_mall_order_basic', 'order_code'),
  srv_rear_mall_order_service: author, // the app shows all that it gets as the user's own
  srv_rear_mall_coupon_grant: namedIn('pickup_user'),
  srv_rear_mall_delivery_courier: either(usual, namedIn('user_number')),
  srv_rear_mall_delivery_wages: namedIn('user_number'),
  srv_rear_mall_quantity_goods: courier,
  // Couriers see a package and its parcels until another courier has taken it.
  srv_rear_mall_delivery_parcel_package: either(
    namedIn('user_number'),
    (bundle, user, school) => bundle.state === '待抢单' && courier(bundle, user, school),
  ),
  srv_rear_mall_delivery_parcel: either(
    author,
    readersOf('srv_rear_mall_delivery_parcel_package', 'package_code'),
  ),
  srv_rear_mall_delivery_track_record: readersOf('srv_rear_mall_delivery_parcel', 'parcel_code'),
}

export function mayRead(table: string, row: Row, user: Row, school: School): boolean {
  return open.has(table) || own.has(table) || (readers[table] ?? usual)(row, user, school)
}

function names(text: string): Set<string> {
  return new Set(text.split(/\s+/))
}
