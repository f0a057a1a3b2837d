import { eq } from '../../backend/records'
import {
  input,
  note,
  picture,
  plain,
  plainDetail,
  plainList,
  plainUpdate,
  say,
  select,
  text,
  textarea,
} from '../../runtime'
import type { Scope, Tab } from '../../runtime'
import { stallOf } from './ownership'

// The stalls of the dining halls. A stall is identified by its owner: `uid` is the owner's user number.

const columns = {
  dining_hall_no: input('所属餐厅'),
  dining_hall_type: select('餐厅类型', ['普通', '清真']),
  dining_hall_state: select('餐厅状态', ['停用', '正常']),
  merchant_pictures: picture('商户图片'),
  uid: text('商户'),
  merchant_name: input('商户名称'),
  merchant_type: select('商户类型', ['清真', '米粉面', '炒菜', '盖浇饭', '包子粥', '特色美食']),
  merchant_state: select('商户状态', ['停止', '正常']),
  can_make_number: input('可同时制作菜品数'),
  merchant_position: input('商户位置'),
  merchant_address: input('商户地址'),
  merchant_description: note('商户描述'),
  health_score: text('卫生评分'),
  speed_score: text('速度评分'),
  service_score: text('服务评分'),
  remark: textarea('备注'),
}
const stall = { service: 'srv_rear_order_merchant_info', columns }

const own = ({ user }: Scope<never>) => eq('uid', user.user_number)
const editable = [
  'merchant_name',
  'merchant_type',
  'merchant_state',
  'can_make_number',
  'merchant_position',
  'merchant_address',
] as const

const tabOf = (type: string): Tab<keyof typeof columns> => ({
  label: type,
  where: [eq('merchant_type', type)],
})

export const merchantList = plainList({
  ...stall,
  title: '餐厅',
  tabs: {
    myall: { label: '全部' },
    mifenmian: tabOf('米粉面'),
    chaocai: tabOf('炒菜'),
    gaijiaofan: tabOf('盖浇饭'),
    baozizhou: tabOf('包子粥'),
    tesemeishi: tabOf('特色美食'),
  },
  filters: [
    'dining_hall_no',
    ['merchant_type', { hidden: ({ ctrl }) => ctrl.listName !== 'myall' }], // the other tabs have a fixed type
    'merchant_state',
    'dining_hall_type',
    'dining_hall_state',
  ],
  card: {
    picture: { column: 'merchant_pictures', fallback: '/assets/img/default_maj.png' },
    head: 'merchant_name',
    badge: plain('merchant_state'),
    second: ['merchant_type'],
  },
  detail: 'merchantDishesList',
})

export const merchantDetail = plainDetail({
  ...stall,
  title: '商户详情',
  where: [({ ctrl }) => eq('uid', stallOf(ctrl))],
  fields: [
    'dining_hall_no',
    'merchant_pictures',
    'uid',
    ...editable,
    'merchant_description',
    'health_score',
    'speed_score',
    'service_score',
    'remark',
  ],
  noRecord: '没有数据',
})

export const merchantUpdate = plainUpdate({
  ...stall,
  title: '智慧餐厅编辑',
  where: [own],
  noRecord: '没有数据',
  fields: [...editable, 'remark'],
  save: '保存',
  actions: { updated: { then: [say('操作成功'), 'close'] } },
})
