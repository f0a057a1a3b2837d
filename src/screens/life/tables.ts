import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_delivery_parcel_fund: 'topname' | 'fund'
    srv_rear_mall_pictures_manage: 'pic_type' | 'state' | 'file_url'
    srv_sys_param: 'param_no' | 'param_value'
    srv_rear_mall_order_basic_home: 'dfk' | 'dfh' | 'psz' | 'dzq' | 'td'
    srv_life_circle_info_basic: 'circle_name' | 'img_url' | 'usercount' | 'themecount'
    srv_life_circle_theme_info:
      | 'theme_name' | 'theme_content' | 'theme_type' | 'circle_id' | 'path' | 'parent_id' | 'is_leaf'
      | 'is_anonymous' | 'is_no_upvote' | 'is_no_comment' | 'is_top' | 'read_type' | 'display_order'
      | 'file_url' | 'nickname' | 'read_count' | 'comment_count' | 'upvote_count' | 'upvote_id' | 'reply_id'
      | 'reply_user' | 'portrait_url'
    srv_life_circle_theme_info_read: Tables['srv_life_circle_theme_info']
    srv_life_circle_theme_info_list: Tables['srv_life_circle_theme_info']
    srv_life_circle_theme_upvote: 'theme_id'
    srv_life_flea_market_goods_info:
      | 'goods_name' | 'goods_description' | 'goods_price' | 'condition_type' | 'is_anonymous'
      | 'is_no_upvote' | 'is_no_comment' | 'file_url' | 'read_count' | 'comment_count' | 'upvote_count'
      | 'upvote_id' | 'goods_type' | 'applicant_phone' | 'portrait_url' | 'is_transaction'
    srv_life_flea_market_goods_info_read: Tables['srv_life_flea_market_goods_info']
    srv_life_flea_market_goods_comment:
      | 'goods_id' | 'comment_content' | 'is_anonymous' | 'reply_id' | 'reply_user' | 'portrait_url'
    srv_life_flea_market_goods_upvote: 'goods_id'
  }
}

/** A post, or an offer of second-hand goods. */
export interface Post extends RowOf<'srv_life_circle_theme_info' | 'srv_life_flea_market_goods_info'> {
  /** Its pictures, where a list reads them. */
  children?: Picture[]
}
type Picture = RowOf<'srv_qvfile_service'>
/** A comment on a post or an offer, or a reply to a comment. */
export type Comment = RowOf<'srv_life_circle_theme_info_list' | 'srv_life_flea_market_goods_comment'>
