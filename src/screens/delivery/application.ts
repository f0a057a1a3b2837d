import { finder, hidden, input, processAdd, recordsOf } from '../../runtime'
import DeliveryTerms from './DeliveryTerms.vue'
import { couriers } from './parcels'
import { terms } from './terms'

const searchedBy = (colName: string) => [{ is4FinderFilter: true, colName, ruleType: '[like]' } as const]

const columns = {
  courier_name: finder(
    '配送员',
    { ...recordsOf('userService', 'user_number', 'user_disp'), conditionList: searchedBy('user_disp') },
    { fieldsMap4Finder: { user_number: 'user_number', mobile: 'telephone' } },
  ),
  user_number: input('用户编号'),
  telephone: input('联系电话', undefined, { inputType: 'tel' }),
  // The server expects the region's name in this column.
  regional_code: finder('配送区域', {
    ...recordsOf('srv_rear_mall_delivery_region_set', 'regional_name', 'regional_name'),
    conditionList: searchedBy('regional_name'),
  }),
}

export const distributionApplyAdd = processAdd({
  title: '申请配送',
  service: couriers,
  process: 'proc-rear-mall-delivery-courier',
  columns,
  fields: ['courier_name', ['user_number', hidden], 'telephone', 'regional_code'],
  apply: '提交申请',
  slots: { above: DeliveryTerms },
  prefill: {
    courier_name: ({ user }) => user,
    user_number: ({ user }) => user.user_number,
    telephone: ({ user }) => user.mobile ?? undefined, // a null would be sent
  },
  actions: { apply: { check: ({ ctrl }) => !terms(ctrl).areAccepted && '请先同意配送条款' } },
})
