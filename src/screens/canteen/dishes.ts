import { cartOutline } from 'ionicons/icons'
import { yuanPattern } from '../../backend/money'
import { eq, oneOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import {
  finder,
  hidden,
  input,
  ownId,
  parts,
  picture,
  pictures,
  plainAdd,
  plainList,
  plainUpdate,
  recordsOf,
  say,
  select,
  text,
  textarea,
  type DeclaredScreen,
  type Mark,
  type Scope,
} from '../../runtime'
import DishCategory from './DishCategory.vue'
import FlavorRow from './FlavorRow.vue'
import { isOwner, stallOf } from './ownership'

// The dishes of a stall, and the special requirements ("flavours") that a customer may choose for one.

const service = 'srv_rear_order_merchant_dishes'
const figure = (label: string) => input(label, undefined, { inputType: 'number' })
const tenths = Array.from({ length: 10 }, (_, less) => ((10 - less) / 10).toFixed(1))

const columns = {
  dish_no: text('菜肴编号'),
  merchant_no: finder('商户编号', recordsOf('srv_rear_order_merchant_info', 'uid', 'merchant_name')),
  dish_name: input('菜肴名称'),
  dish_type: input('菜肴分类'),
  dish_seq: figure('菜肴显示顺序'),
  dish_price: figure('菜肴单价'),
  dish_old_price: figure('菜肴原价'),
  dish_company: input('菜肴单位'),
  make_time: figure('制作时间（分钟）'),
  shelf_life: figure('保鲜期（分钟）'),
  make_number: figure('同时制作份数'),
  packing_charge: figure('打包费'),
  /** The share of a packing box that one portion fills. */
  mixed_coefficient: select('混装系数', tenths),
  supply_time: select('供应时段', ['早餐', '午餐', '晚餐'], undefined, { isOptional: true }),
  supply_state: select('供应状态', ['上架', '下架']),
  dish_pictures: picture('菜肴图片'),
  file_url: pictures('图片列表'),
  dish_introduction: textarea('菜肴介绍'),
  remark: textarea('备注'),
  count_down: input('下架数量', undefined, { filter: false }),
  count_up: input('上架数量', undefined, { filter: false }),
}

declare module '../../backend/tables' {
  interface Tables {
    srv_rear_order_merchant_dishes: keyof typeof columns | 'dish_score' | 'week_count'
  }
}

export type Dish = RowOf<typeof service>

/** Only the owner sees dishes that are not on sale ("下架"). The user's filter applies as well. */
function shownStates(ctrl: DeclaredScreen): string {
  const { supply_state } = ctrl.filters
  const states = isOwner(ctrl) ? ['上架', '下架'] : ['上架']
  return states.filter((state) => !supply_state || state === supply_state).join()
}

/** Its rows are the categories; the dishes are their child rows. */
export const merchantDishesList = plainList({
  service,
  columns,
  title: '菜肴',
  where: [({ ctrl }) => eq('merchant_no', stallOf(ctrl))],
  group: [{ colName: 'dish_type', type: 'by' }],
  orders: undefined,
  children: {
    service,
    by: { dish_type: 'dish_type' },
    where: [
      ({ ctrl }) => oneOf('supply_state', shownStates(ctrl)),
      ({ ctrl }) => eq('merchant_no', stallOf(ctrl)),
      { optional: ({ ctrl }) => eq('supply_time', ctrl.filters.supply_time) },
    ],
  },
  filters: [
    'dish_type',
    'supply_time',
    'supply_state',
    ['merchant_no', { editor: 'input', dispLoader: undefined, filter: false }],
    'count_down',
    'count_up',
  ],
  card: DishCategory,
  actions: {
    addCar: { icon: cartOutline, label: '购物车', place: 'header', link: { url: 'shoppingCartList' } },
  },
})

/** Without a category, a dish would never be listed. Without a price, it would be free. */
const required = { rules: { required: true } } satisfies Mark
/** The checkout can't calculate with a text such as "12元", and the dish would be free, too. */
const amount = { pattern: yuanPattern }
const price = { rules: { required: true, ...amount } } satisfies Mark
const packing = ['make_number', ['packing_charge', { rules: amount }], 'mixed_coefficient'] as const

export const merchantDishesAdd = plainAdd({
  service,
  columns,
  title: '菜肴',
  fields: [
    'dish_pictures',
    'dish_seq',
    ['dish_name', required],
    ['dish_type', required],
    'dish_old_price',
    ['dish_price', price],
    'dish_company',
    'supply_time',
    'supply_state',
    'make_time',
    'shelf_life',
    ['merchant_no', hidden],
    ...packing,
    'dish_introduction',
    'remark',
  ],
  prefill: { supply_state: '上架', merchant_no: ({ user }) => user.user_number },
  actions: { apply: { then: [say('操作成功'), 'close'] } },
})

const flavor = {
  service: 'srv_rear_order_merchant_dishes_flavor',
  columns: { dish_no: input('菜肴编号'), flavor_name: input('要求名称'), remark: textarea('备注') },
}

export const merchantDishesUpdate = plainUpdate({
  service,
  columns,
  title: '菜肴编辑',
  fields: [
    'supply_state',
    'make_time',
    'shelf_life',
    ['dish_type', required],
    'dish_name',
    'dish_old_price',
    'dish_company',
    ['dish_price', price],
    'dish_pictures',
    'file_url',
    'dish_introduction',
    'dish_seq',
    ...packing,
    'remark',
  ],
  sections: ['fields', 'buttons', 'rows'], // the flavours stand below the button that adds one
  parts: parts({
    ...flavor,
    caption: '特殊要求',
    noItems: '',
    where: [({ params }) => eq('dish_no', params.dish_no)],
    orders: undefined,
    card: FlavorRow,
  }),
  save: '保存',
  actions: {
    updated: {
      name: 'updatea',
      place: 'header',
      permissionService: undefined,
      then: [say('操作成功'), 'close'],
    },
    goToDetail: {
      label: '预览',
      place: 'button',
      look: 'outline',
      link: { url: 'DishesDetailMerchant', paramsMap: ({ params }) => ({ id: params.id }) },
    },
    goToEvaluated: {
      label: '菜品评论',
      place: 'button',
      look: 'outline',
      link: { url: 'userEvaluatedList', paramsMap: ({ params }) => ({ dish_no: params.dish_no }) },
    },
    add: {
      label: '特殊要求',
      place: 'button',
      look: 'outline',
      link: { url: 'merchantDishesFlavorAdd', paramsMap: ({ params }) => ({ dish_no: params.dish_no }) },
    },
    delete: {
      label: '删除',
      place: 'button',
      look: 'danger',
      permissionService: `${service}_delete`,
      disableExpr: ({ ctrl }) => !ctrl.isRecordRead,
      confirm: '是否确认删除?',
      executor: { service, queryMethod: 'commonDelete', conditionList: [ownId] },
      then: [say('操作成功'), 'close'],
    },
    delItem: {
      executor: {
        service: flavor.service,
        queryMethod: 'commonDelete',
        conditionList: [({ item }) => eq('id', item.id)],
        successBy: 'resultCode',
      },
      then: [say('操作成功'), 'drop'],
    },
  },
})

/** Reads the flavours in the edit form below again. The form keeps the typed values. */
const refreshFlavors = ({ params }: Scope<never>) => params.previousPage?.refreshPage?.()

export const merchantDishesFlavorAdd = plainAdd({
  ...flavor,
  title: '特殊口味新增',
  fields: [['dish_no', hidden], 'flavor_name', 'remark'],
  prefill: { dish_no: ({ params }) => params.dish_no },
  // Also after a submission without a response: the user has been told to check whether it was stored.
  onClose: (scope) => scope.ctrl.submissions && refreshFlavors(scope),
  actions: {
    apply: {
      disableExpr: ({ record }) => !record.dish_no, // the flavour would belong to no dish
      // If the user left before the response, the flavours were read too early.
      then: [say('操作成功'), (scope) => scope.ctrl.isOver && refreshFlavors(scope), 'close'],
    },
  },
})
