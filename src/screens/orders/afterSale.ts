import type { Fact } from '../../backend/Fact'
import { priceText } from '../../backend/money'
import { desc, eq, reading, type Response } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { orderLines, refreshOrderList } from '../../campus/orders/orders'
import {
  hidden,
  input,
  picture,
  plainDetail,
  plainList,
  processAdd,
  readonly,
  select,
  text,
  type DeclaredScreen,
} from '../../runtime'
import type { OrderLine } from '../../campus/orders/tables'
import AppliedLine from './AppliedLine.vue'
import { opening } from './operations'
import RefundCard from './RefundCard.vue'
import RefundSheet from './RefundSheet.vue'
import type { AfterSale } from './tables'

// An application for a refund, return, repair or exchange concerns one line of an order.

const columns = {
  back_type: select('服务类型', ['仅退货', '仅退款', '退货退款', '维修', '退换货']),
  back_reasons: select('申请原因', [
    '我不想买了',
    '信息填写错误，重新拍',
    '卖家缺货',
    '其他原因',
    '质量问题',
  ]),
  back_number: input('申请数量'),
  back_amount_apply: input('申请退款金额'),
  file_url: picture('图片'),
  goods_name: input('商品名称'),
  apply_no: text('申请编号'),
  order_code: text(),
  goods_code: text(),
  order_details_code: text(),
}
const family = { service: 'srv_rear_mall_order_service', columns }

type Decision = RowOf<'srv_proc_record_service'>

const itsLine = {
  service: orderLines,
  by: { order_code: 'order_code', goods_code: 'goods_code', order_details_code: 'order_details_code' },
} as const

const appliedLine = (ctrl: DeclaredScreen): OrderLine | undefined => ctrl.mainModel.subCh?.[0]

function prefillFromLine(ctrl: DeclaredScreen) {
  const line = appliedLine(ctrl)
  if (!line) return
  ctrl.field('goods_name').value = line.goods_name
  ctrl.field('back_number').value = line.number
  ctrl.field('back_amount_apply').value = line.total_amount
  // After a failure the lines are read again. The user may have chosen a type by then.
  ctrl.field('back_type').value ||= line.state === '准备中' ? '仅退款' : '退货退款'
}

export const orderServiceAdd = processAdd({
  ...family,
  title: '申请售后',
  process: 'proc-rear-mall-order-service',
  fields: [
    'back_type',
    'back_reasons',
    ['back_number', readonly],
    ['back_amount_apply', { ...readonly, display: ({ value }) => priceText(value) }],
    'file_url',
    ['goods_name', hidden],
  ],
  main: {
    service: orderLines,
    conditionList: [({ params }) => eq('id', params.id)],
    children: { ...itsLine, then: ({ ctrl }) => prefillFromLine(ctrl) },
  },
  slots: { above: AppliedLine },
  apply: '提交申请',
  actions: {
    apply: {
      disableExpr: ({ ctrl }) => !appliedLine(ctrl),
      executor: {
        values: ({ ctrl }) => {
          const { order_code, order_details_code, goods_code } = appliedLine(ctrl)!
          return { order_code, order_details_code, goods_code }
        },
      },
    },
  },
  onClose: ({ ctrl }) => refreshOrderList(ctrl.app),
})

/** The request names no user: the server answers with the user's own applications. */
export const orderBasicRefund = plainList({
  ...family,
  title: '退款/售后',
  children: itsLine,
  card: RefundCard,
  refreshWhenViewEnter: false,
  actions: { orderBasicRefundDetail: { ...opening('查看详情', 'orderBasicRefundDetail'), place: 'row' } },
})

export interface RefundDetail extends DeclaredScreen<AfterSale> {
  /** The latest first. */
  decisions: Fact<Decision[]>
}

export class orderBasicRefundDetail extends plainDetail({
  ...family,
  title: '退款详情',
  main: { children: itsLine, callbackJs: ({ ctrl }) => (ctrl as RefundDetail).decisions.refresh() },
  fields: ['apply_no'],
  sections: [RefundSheet],
}) {
  decisions = this.shows(() => this.selectrecord(), {
    tells: { silence: '', empty: '暂无申请信息，详情请联系管理员！' },
    takesRefusal: true,
    isOnDemand: true,
  })

  private async selectrecord(): Promise<Response<Decision> | undefined> {
    const { proc_instance_no } = this.mainModel
    if (!proc_instance_no) return { state: 'FAILURE', resultMessage: '无法获取流程编号，详情请联系管理员！' }
    const query = reading('srv_proc_record_service', [eq('proc_instance_no', proc_instance_no)], {
      order: [desc('create_time')],
    })
    return this.api.select(query)
  }
}
