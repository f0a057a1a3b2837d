import { eq } from '../../backend/records'
import {
  allOf,
  hidden,
  input,
  plainAdd,
  plainList,
  reset,
  say,
  select,
  textarea,
  yesOrNo,
} from '../../runtime'
import CommentCard from './CommentCard.vue'
import { orderByNumber } from './order'
import OrderSheet from './OrderSheet.vue'

// The customer scores a stall. Its owner reads the comments on the dishes and replies.

/** Required, because an evaluation completes the order: the customer could not add a score later. */
const score = (label: string) => select(label, ['1', '2', '3', '4', '5'], { required: true })

export const evaluationOrderAdd = plainAdd({
  service: 'srv_rear_order_merchant_evaluated',
  columns: {
    merchant_no: input('商户编号'),
    order_no: input('订单号'),
    health_score: score('卫生评分'),
    speed_score: score('速度评分'),
    service_score: score('服务评分'),
    is_anonymous: yesOrNo('是否匿名'),
  },
  title: '评价',
  main: orderByNumber,
  noRecord: '没有数据',
  slots: { above: OrderSheet },
  fields: [
    ['merchant_no', hidden],
    ['order_no', hidden],
    'health_score',
    'speed_score',
    'service_score',
    'is_anonymous',
  ],
  prefill: {
    merchant_no: ({ ctrl }) => ctrl.mainModel.merchant_no,
    order_no: ({ ctrl }) => ctrl.mainModel.order_no,
  },
  actions: {
    apply: {
      executor: {
        values: ({ record }) => ({
          health_score: Number(record.health_score),
          speed_score: Number(record.speed_score),
          service_score: Number(record.service_score),
        }),
      },
      then: [say('操作成功'), 'close'],
    },
  },
})
export const evaluationAdd = evaluationOrderAdd

const exact = { filter: { ruleType: 'eq' } } as const

const comments = {
  merchant_no: input('商户编号', undefined, { filter: false }), // merchants only see comments on their own dishes
  merchant_name: input('商户'),
  dish_no: input('菜肴编号', undefined, exact),
  dish_name: input('菜肴'),
  dish_score: input('菜肴评分', undefined, exact),
  is_anonymous: yesOrNo('是否匿名'),
  order_no: input('订单号'),
  dish_comment: textarea('菜肴评论'),
}

export const userEvaluatedList = plainList({
  service: 'srv_rear_order_merchant_dish_evaluated',
  columns: comments,
  title: '菜品评论',
  where: [({ user }) => eq('merchant_no', user.user_number)],
  filters: allOf(comments),
  prefill: { dish_no: ({ params }) => params.dish_no },
  card: CommentCard,
  actions: {
    reset,
    navToDetailPage: {
      label: '回复',
      place: 'row',
      hidden: ({ item }) => 'h_comment' in item && item.h_comment !== null,
      link: { url: 'userEvaluatedAdd', paramsMap: ({ item }) => item },
    },
  },
})

export const userEvaluatedAdd = plainAdd({
  service: 'srv_rear_order_user_evaluated',
  columns: {
    comment: input('评论', { required: true }),
    order_no: input('订单号'),
    dish_no: input('菜肴编号'),
    user_number: input('用户'),
  },
  title: '回复',
  fields: ['comment', ['order_no', hidden], ['dish_no', hidden], ['user_number', hidden]],
  prefill: {
    order_no: ({ params }) => params.order_no,
    dish_no: ({ params }) => params.dish_no,
    user_number: ({ user }) => user.user_number,
  },
  actions: {
    apply: {
      executor: { once: ({ params }) => ({ kind: `reply to ${params.order_no} ${params.dish_no}` }) },
      then: [say('操作成功'), 'close'],
    },
  },
})
