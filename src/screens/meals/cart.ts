import { eq, oneOf, type Row } from '../../backend/records'
import { plainList, say, text, type DeclaredScreen, type Scope } from '../../runtime'
import CartStall from './CartStall.vue'
import { tickedIds, updateToParent } from './ticks'

const lineService = 'srv_rear_order_cart_info'
const own = ({ user }: Scope<never>) => eq('create_user', user.user_number)
const toDelete = ({ ctrl }: Scope<never>) => tickedIds(ctrl.list!.rows)

async function finishLine(ctrl: DeclaredScreen, line: Row) {
  await ctrl.onActionClick('update', line)
  await ctrl.refreshLoaders() // also after a failure, so that the stored quantity shows again
  await Promise.all(ctrl.list!.rows.map((stall) => ctrl.children.of(stall)?.settled()))
}

/** Its rows are stalls with the server's totals; the cart's lines are their child rows. */
export const shoppingCartList = plainList({
  service: 'srv_rear_order_cart_info_list',
  columns: { merchant_no: text(), dish_number: text() },
  title: '购物车',
  where: [own],
  orders: undefined,
  children: {
    service: lineService,
    by: { merchant_no: 'merchant_no' },
    where: [own],
    then: ({ ctrl }) => {
      for (const stall of ctrl.list!.rows) {
        // Removes lines that could not be read again: they may show a quantity that was never stored.
        if (ctrl.children.of(stall)?.hasFailed) stall.subCh = []
        // The user may have ticked the old lines while the new ones were being read.
        if (!tickedIds([stall])) stall.pckState = false
      }
    },
  },
  callbackJs: ({ ctrl }) => {
    // A changed stall is a new row without `pckState`, but its old lines may still be ticked.
    for (const stall of ctrl.list!.rows) if (stall.pckState !== false) updateToParent(stall, false)
  },
  card: CartStall,
  actions: {
    // Deletes the ticked lines.
    add: {
      label: '删除',
      place: 'header',
      disableExpr: (scope) => !toDelete(scope),
      confirm: '是否确认删除?',
      postActions: ['detele', 'toProcDetail'],
    },
    detele: {
      executor: {
        service: lineService,
        queryMethod: 'commonDelete',
        conditionList: [(scope) => oneOf('id', toDelete(scope))],
      },
      completeTip: '删除成功!',
    },
    toProcDetail: { link: { url: 'shoppingCartList' } },

    onItemFinish: {
      // Locked until the cart has been read again: what the user ticks or changes meanwhile would be lost.
      invocation: ({ ctrl, item }) => ctrl.whileSending(finishLine(ctrl, item)),
    },
    update: {
      executor: {
        service: lineService,
        queryMethod: 'commonUpdate',
        conditionList: [({ item }) => eq('id', item.id)],
        values: ({ item }) => ({ dish_number: item.dish_number }),
        successBy: 'state',
        failureTip: '操作失败',
      },
      then: say('操作成功'),
    },
    settlement: {
      label: '去结算',
      place: 'row',
      look: 'solid',
      check: ({ item }) => !tickedIds([item]) && '您没有勾选！',
      link: { url: 'payDetailAdd', paramsMap: ({ item }) => ({ cart_id: tickedIds([item]) }) },
    },
  },
})
