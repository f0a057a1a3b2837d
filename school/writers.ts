// The tables that users can write, and which users. Only the school itself writes all other tables, such as prices, grades,
// fees, menus and the app's versions. Applications need no line here, because they are written through their process: the
// applicant submits and corrects them, and the approver of the current step can complete them. Services that do more than
// store a row, such as payments, have their own checks in `areas/`.
import { isFleetStaff, isStaff, namedIn } from './owners'
import type { Row } from './query'

/**
 * Decides about one row: a new one, or a stored one. An update is checked before and after the change, so that nobody can
 * give a row to another user.
 */
type Who = (row: Row, user: Row) => boolean

export interface Writers {
  add?: Who
  update?: Who
  delete?: Who
  /** The only columns that an update may change; by default all except those that only the school writes. */
  columns?: string
  /**
   * For parts of another row, such as the goods of an order. They are added in the same request as that row, which is in
   * `table`. Without `add`, they can't be added later. Their `column` gets the value of its `key`, by default the column of
   * the same name.
   */
  partOf?: { table: string; column: string; key?: string }
}

const anybody: Who = () => true
/** The users whom the order, the parcel, the request or the hour concerns. The file of the table in `areas/` checks this. */
const concerned = anybody
const author = namedIn('create_user')
const stall = namedIn('merchant_no')
const staff: Who = (_, user) => isStaff(user)
const fleet: Who = (_, user) => isFleetStaff(user)

const own = { add: anybody, update: author, delete: author }
const posted = { add: anybody, delete: author }
const ofFleet = { add: fleet, update: fleet, delete: fleet }
const partOfOrder = { table: 'srv_rear_mall_order_basic', column: 'order_code' }

export const writers: Record<string, Writers> = {
  // People
  userService: { update: namedIn('user_number'), columns: 'mobile email photo_url' },
  srv_oa_pubinfo_addrbook_info: { update: namedIn('person_id'), columns: 'email cellphone_no phone_no' },
  srv_stu_student_info_basic: { update: staff, columns: 'phone_card' },
  srv_information_collection_student_guardians: { add: namedIn('stu_id'), update: namedIn('stu_id') },

  // New students
  srv_public_person_info_basic: {
    update: namedIn('uid'),
    columns: 'mobile_phone qq email height weight blood_type',
  },
  srv_stu_new_entrance_info_app: { update: namedIn('uid') },
  srv_public_bank_account: { add: namedIn('fk_identity_no'), update: namedIn('fk_identity_no') },
  srv_public_family_member: {
    add: namedIn('fk_identity_no'),
    update: namedIn('fk_identity_no'),
    delete: namedIn('fk_identity_no'),
  },
  srv_stu_new_register_record: { add: concerned },

  // Notices, requests for instructions, advice and tasks
  srv_sys_public_receive_user: { update: namedIn('user_number'), columns: 'info_status biz_status' },
  srv_oa_consult_request_info: { add: staff, update: concerned, columns: 'proc_state' },
  srv_oa_consult_reply_info: { add: concerned },
  srv_send_info_to_user: { add: concerned },
  srv_oa_pubinfo_advice_box_info: { add: staff },
  srv_oa_pubinfo_advice_reply: { add: staff },
  srv_oa_task_assign_record: { add: concerned },
  srv_oa_emergency_online_help_record: { add: anybody },

  // The life circle
  srv_life_circle_theme_info: posted,
  srv_life_circle_theme_upvote: posted,
  srv_life_flea_market_goods_info: posted,
  srv_life_flea_market_goods_upvote: posted,
  srv_life_flea_market_goods_comment: posted,

  // The shop
  srv_rear_mall_cart_info: { ...own, columns: 'number is_choose' },
  srv_rear_mall_delivery_address: own,
  srv_rear_mall_merchant_info: {
    update: namedIn('merchant_uid'),
    columns: `merchant_name merchant_address room_name room_no merchant_type merchant_classify merchant_state
      account_code`,
  },
  srv_rear_mall_order_basic: {
    add: anybody,
    update: concerned,
    columns: 'order_status',
    partOf: { ...partOfOrder, column: 'parent_order_code', key: 'order_code' },
  },
  srv_rear_mall_order_details: { partOf: partOfOrder, update: concerned, columns: 'state back_state' },
  srv_rear_mall_coupon_grant: { partOf: partOfOrder },
  srv_rear_mall_goods_supply_number: { add: concerned },
  srv_rear_mall_evaluated_merchant: { add: concerned },
  srv_rear_mall_evaluated_goods: { add: concerned },

  // Delivery
  srv_rear_mall_delivery_courier: { update: namedIn('user_number'), columns: 'delivery_state' },
  srv_rear_mall_delivery_parcel_package: {
    update: concerned,
    columns: 'rob_user rob_user_name rob_time state package_type',
  },
  srv_rear_mall_delivery_parcel: { update: concerned, columns: 'delivery_state evaluated_state' },
  srv_rear_mall_delivery_track_record: { add: concerned },
  srv_rear_mall_evaluated_delivery: { add: concerned },

  // The canteen
  srv_rear_order_cart_info: { ...own, columns: 'dish_number' },
  srv_rear_order_info_basic: {
    add: anybody,
    update: concerned,
    delete: (order, user) => author(order, user) && order.order_status === '关闭',
    columns: 'order_status back_status withdrawal_time',
  },
  srv_rear_order_merchant_evaluated: { add: concerned },
  srv_rear_order_merchant_dish_evaluated: { add: concerned },
  srv_rear_order_user_evaluated: { add: concerned },
  srv_rear_order_merchant_info: {
    update: namedIn('uid'),
    columns: `merchant_name merchant_type merchant_state can_make_number merchant_position merchant_address remark`,
  },
  srv_rear_order_merchant_dishes: {
    add: stall,
    update: stall,
    delete: stall,
    columns: `dish_name dish_type dish_seq dish_price dish_old_price dish_company make_time shelf_life make_number
      packing_charge mixed_coefficient supply_time supply_state dish_pictures file_url dish_introduction remark`,
  },
  srv_rear_order_merchant_dishes_flavor: { add: concerned, delete: stall },

  // Piano rooms
  srv_tch_piano_reserve_time_unit_info: { update: concerned, columns: 'user_state apply_person' },
  srv_tch_piano_room_use_record: { add: concerned },

  // The car fleet
  srv_rear_car_config: ofFleet,
  srv_rear_driver_config: ofFleet,
  srv_rear_car_send: ofFleet,
  srv_rear_car_out: { ...ofFleet, add: concerned },

  // Finance: the lines of an application
  srv_fin_expense_detail_list: {
    partOf: { table: 'srv_fin_expense_report', column: 'mian_id', key: 'id' },
  },
  srv_fin_procurement_apply_list: { partOf: { table: 'srv_fin_procurement_apply', column: 'apply_no' } },
}
