import { cartOutline } from 'ionicons/icons'
import { eq } from '../../backend/records'
import {
  finder,
  hidden,
  input,
  plainList,
  plainUpdate,
  recordsOf,
  reset,
  select,
  text,
  time,
  type ActionInfo,
} from '../../runtime'
import MerchantRow from './MerchantRow.vue'

// The directory of the shop's merchants, and the form where merchants edit their own entry.

// The table holds a date with each time, which no filter can know.
const atTime = { filter: { ruleType: '[like]' } } as const

const columns = {
  merchant_code: text(),
  merchant_uid: text(),
  merchant_name: input('商户名称'),
  merchant_type: select('商户类型', ['超市', '餐饮', '供应商']),
  merchant_classify: select('商户分类', ['线上商户', '线下商户', '混合商户']),
  merchant_state: select('商户状态', ['停止', '正常', '歇业', '打烊']),
  merchant_address: input('商户地址'),
  room_name: finder('房间名称', recordsOf('srv_asset_const_room_info', 'room_name', 'room_name'), {
    fieldsMap4Finder: { room_no: 'room_no' },
  }),
  room_no: input('房间编号'),
  uid: text('用户编号'),
  business_begin_time: time('经营时间起', undefined, atTime),
  business_end_time: time('经营时间止', undefined, atTime),
  account_code: finder('收款账户', {
    ...recordsOf('srv_pay_qrcode_account_mgmt', 'signature', 'account_name'),
    conditionList: [({ user }) => eq('manager_uid', user.user_number)],
    query: () => ({ colNames: ['signature', 'account_name'] }), // a whole row holds the payment password
  }),
}

const family = { service: 'srv_rear_mall_merchant_info', columns }

const addCar: ActionInfo<never> = {
  label: '购物车',
  icon: cartOutline,
  place: 'header',
  link: { url: 'cartInfo' },
}
const list = { ...family, card: MerchantRow, detail: 'goodsInfo', actions: { addCar } }

export const supermarketInfoList = plainList({
  ...list,
  title: '线上超市',
  where: [
    ({ params }) =>
      params.merchant_code ? eq('merchant_code', params.merchant_code) : eq('merchant_type', '超市'),
  ],
})

export const merchantInfoFoodList = plainList({
  ...list,
  title: '智慧餐厅',
  where: [eq('merchant_type', '餐饮')],
})

export const merchantInfoList = plainList({
  ...list,
  title: '更多商户',
  filters: [
    'merchant_name',
    'merchant_type',
    'merchant_classify',
    'merchant_address',
    'room_name',
    'room_no',
    'uid',
    'business_begin_time',
    'business_end_time',
  ],
  actions: { addCar, reset },
})

export const merchantInfoUpdate = plainUpdate({
  ...family,
  title: '商户信息',
  where: [({ user }) => eq('merchant_uid', user.user_number)],
  noRecord: '没有数据',
  fields: [
    'merchant_name',
    'merchant_address',
    'room_name',
    ['room_no', hidden],
    'merchant_type',
    'merchant_classify',
    'merchant_state',
    [
      'account_code',
      {
        display: ({ ctrl, value }) =>
          ctrl.lookups.account_code?.find(({ signature }) => signature === value)?.account_name ?? value,
      },
    ],
  ],
  save: '保存',
  completeTip: '保存成功',
})
