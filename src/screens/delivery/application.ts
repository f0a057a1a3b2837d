import { date, finder, hidden, input, picture, processAdd, recordsOf, select } from '../../runtime'
import DeliveryTerms from './DeliveryTerms.vue'
import { couriers } from './parcels'
import { terms } from './terms'

const searchedBy = (colName: string) => [{ is4FinderFilter: true, colName, ruleType: '[like]' } as const]

const columns = {
  img_no: picture('头像'),
  courier: input('配送员编号'),
  courier_name: finder('配送员', {
    ...recordsOf('userService', 'user_number', 'user_disp'),
    conditionList: searchedBy('user_disp'),
  }),
  user_number: input('用户编号'),
  telephone: input('联系电话', undefined, { inputType: 'tel' }),
  delivery_state: select('配送状态', ['上班', '下班']),
  // The server expects the region's name in this column.
  regional_code: finder('配送区域', {
    ...recordsOf('srv_rear_mall_delivery_region_set', 'regional_name', 'regional_name'),
    conditionList: searchedBy('regional_name'),
  }),
  entry_time: date('入职时间'),
  turnover_time: date('离职时间'),
}

export const distributionApplyAdd = processAdd({
  title: '申请配送',
  service: couriers,
  process: 'proc-rear-mall-delivery-courier',
  columns,
  fields: [
    ['img_no', hidden],
    ['courier', hidden],
    'courier_name',
    ['user_number', hidden],
    'telephone',
    ['delivery_state', hidden],
    'regional_code',
    ['entry_time', hidden],
    ['turnover_time', hidden],
  ],
  apply: '提交申请',
  slots: { above: DeliveryTerms },
  prefill: {
    courier_name: ({ user }) => user,
    user_number: ({ user }) => user.user_number,
    telephone: ({ user }) => user.mobile ?? undefined, // a null would be sent
  },
  actions: { apply: { check: ({ ctrl }) => !terms(ctrl).areAccepted && '请先同意配送条款' } },
})
