import type { RowOf } from '../../backend/tables'
import {
  after,
  checked,
  departments,
  finder,
  hidden,
  input,
  named,
  ownState,
  processAdd,
  processDetail,
  processList,
  processUpdate,
  procInfoLink,
  readonly,
  reset,
  select,
  sent,
  text,
  unsent,
  user,
  users,
  type DeclaredScreen,
  type Mark,
} from '../../runtime'
import { sumvalue, yuan } from './applications'
import { departmentName } from './departmentName'
import { newPurchases, storedPurchases } from './purchases'

// Procurement: a department applies for purchases. The approver of the purchase names the purchasers.

const columns = {
  id: input('编号'),
  apply_no: text('申请编号'),
  type: select('类型', ['耗材类', '固定资产类']),
  apply_user: user('申请人'),
  user_disp: text('申请人'),
  purchasers: users('采购人员'),
  telephone: input('联系方式', { required: true }, { inputType: 'tel' }),
  // Each department has three columns: its number, its name on the form, and its name as the server stores it.
  apply_dept: input('申请人部门', { required: true }),
  apply_dept_name: text('申请人部门'),
  a_dept: input('申请人部门'),
  employ_dept: input('使用部门', { required: true }),
  employ_dept_name: text('使用部门'),
  e_dept: input('使用部门'),
  predict_money: yuan('预计占用金额(元)'),
  actual_money: yuan('实际占用金额(元)'),
  budget_money: yuan('部门预算余额(元)'),
  proc_state: text('审批状态'),
}
const family = { service: 'srv_fin_procurement_apply', columns }
const process = 'proc-fin-procurement-apply'

export const procurementApplyList = processList({
  ...family,
  title: '采购申请',
  add: 'procurementApplyAdd',
  detail: 'procurementApplyDetail',
  update: 'procurementApplyUpdate',
  filters: ['type', 'a_dept', 'telephone', 'e_dept', 'predict_money', 'actual_money', 'budget_money'],
  actions: { reset },
  card: {
    head: (row) => row.type || row.apply_no, // the type is optional
    foot: [after('预计占用金额:', 'predict_money'), after('部门预算余额:', 'budget_money')],
  },
})

export const procurementApplyAdd = processAdd({
  ...family,
  title: '采购申请新增',
  process,
  fields: [
    'apply_user',
    'type',
    ['apply_dept_name', unsent],
    ['apply_dept', hidden, checked],
    ['employ_dept_name', unsent],
    ['employ_dept', hidden, checked],
    'telephone',
    ['predict_money', { computed: sumvalue('predict_money') }],
  ],
  prefill: {
    apply_user: ({ user }) => user,
    apply_dept: ({ user }) => user.dept_number,
    apply_dept_name: ({ user }) => user.dept_name,
    employ_dept: ({ user }) => user.dept_number,
    employ_dept_name: ({ user }) => user.dept_name,
    telephone: ({ user }) => user.mobile || '',
  },
  lines: newPurchases,
  // The button needs no permission, only a first line. It stays enabled if that line is deleted.
  actions: { apply: { permissionService: undefined, disableExpr: ({ ctrl }) => !ctrl.lines } },
})

const names = ownState(() => ({ departments: [] as RowOf<'deptService'>[] }))
const byName: Mark<keyof typeof columns> = {
  display: ({ ctrl, value }) => departmentName(value, names(ctrl).departments),
}

export class procurementApplyDetail extends processDetail({
  ...family,
  title: '采购申请详情',
  fields: [
    'apply_no',
    'type',
    'user_disp',
    ['apply_dept', byName],
    'telephone',
    ['employ_dept', byName],
    'predict_money',
    'budget_money',
  ],
  main: { callbackJs: ({ ctrl }) => readDepartments(ctrl) },
  parts: storedPurchases,
  update: 'procurementApplyUpdate',
  approvalPage: 'ProcUrementApplyApprovalPage',
  approval: ({ ctrl, record }) => ({
    proc_name: ctrl.procServ.instanceInfo.proc_name,
    // The purchasers are written to the row with this `id`, so it must not be that of a to-do item.
    id: ctrl.isRecordRead ? record.id : undefined,
  }),
}) {
  /** Reads the department names now: the opener's row shows at once, and would show only their numbers otherwise. */
  protected override extendInit() {
    void readDepartments(this)
  }
}

/** Reads the department list that the home tab has cached. */
async function readDepartments(ctrl: DeclaredScreen) {
  names(ctrl).departments = await ctrl.app.stored.rows('all_dept_list')
}

export const procurementApplyUpdate = processUpdate({
  ...family,
  columns: { ...columns, employ_dept: finder('使用部门', departments) },
  title: '采购申请编辑',
  process,
  key: 'id',
  fields: [
    ['id', readonly],
    'type',
    ['apply_user', named('user_disp')],
    ['user_disp', hidden, sent],
    'purchasers',
    ['a_dept', readonly],
    'telephone',
    ['employ_dept', named('e_dept', 'dept_name')],
    ['e_dept', hidden],
    'predict_money',
    'actual_money',
    ['budget_money', readonly], // only the server writes it
    'proc_state',
  ],
  isSentById: true,
  actions: { procInfoLink },
})
