import { OrderService } from '../../campus/canteen/OrderService'
import { plainDetail, text, type Scope } from '../../runtime'
import MerchantOrderSheet from './MerchantOrderSheet.vue'
import { columns, inYuan, orderByNumber, service } from './order'
import OrderSheet from './OrderSheet.vue'
import PickupCode from './PickupCode.vue'
import PickupSheet from './PickupSheet.vue'
import TotalPrice from './TotalPrice.vue'

const order = { service, columns, main: orderByNumber, noRecord: '没有数据' } as const
const particulars = [
  'create_time',
  'tableware_method',
  'tableware_number',
  'withdrawal_time',
  'order_uid',
  'withdrawal_uid',
  'remark',
] as const
const amounts = [
  ['total_amount', inYuan],
  ['packing_charge', inYuan],
  ['discount_amount', inYuan],
  ['order_amount', { control: TotalPrice }],
] as const

export const myOrderDetail = plainDetail({
  ...order,
  title: '订单详情',
  slots: { above: OrderSheet },
  fields: [
    'order_no',
    ['back_status', { hidden: ({ record }) => !record.back_status }], // only if a refund was requested
    ...particulars,
    ...amounts,
  ],
})

export const orderInfoBasicDetail = plainDetail({
  ...order,
  title: '订单详情',
  slots: { above: MerchantOrderSheet },
  fields: ['scene_seq', ...particulars, ...amounts, 'merchant_description'],
})

const isNotReady = ({ ctrl }: Scope<never>) => !ctrl.isRecordRead || ctrl.mainModel.order_status !== '待领餐'

export const OrderGetMealDetail = plainDetail({
  ...order,
  columns: { ...columns, createdCode: text('领餐码', { control: PickupCode }) },
  title: '领餐详情',
  slots: { above: PickupSheet },
  fields: [
    'order_no',
    // 10 tells the merchant's scanner that this is a pickup.
    ['createdCode', { hidden: isNotReady, computed: ({ record }) => `tno=10&lc=${record.order_no}` }],
    ...particulars,
  ],
  actions: {
    updaeLingCanStatus: {
      label: '确定领餐',
      place: 'button',
      hidden: isNotReady,
      invocation: async ({ ctrl, record }) => {
        if (await new OrderService(ctrl.api, ctrl.app.stored).updaeLingCanStatus(record.order_no))
          await ctrl.close()
      },
    },
  },
})
