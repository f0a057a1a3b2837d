import {
  allOf,
  departments,
  entry,
  hidden,
  input,
  lines,
  parts,
  pictures,
  plainDetail,
  select,
  text,
  textarea,
  unsent,
  type Card,
} from '../../runtime'
import { storedLines, yuan, yuanIn } from './applications'

// The things that a procurement application asks for: entered one by one, sent with it, and listed below it.

const required = { required: true }

const entered = {
  apply_goods_name: input('申请物资名称', required),
  specifications_models: input('物资规格型号'),
  apply_count: input('申请数量', required),
  metering_unit: input('计量单位', required),
  storage_place: input('存放地点', required),
  predict_money: yuan('预计占用金额(元)', required),
  material_sources: select('物资来源', ['库房', '超市', '外购', '网购', '外租', '网租', '广告', '其他']),
  requirements: textarea('物资用途及特殊要求', required),
  file_no: pictures('附件'),
  remark: textarea('备注'),
}

const columns = {
  apply_no: text('申请编号'),
  apply_name: text('申请人'),
  apply_dept: text('申请部门'),
  apply_dept_name: text('申请部门'),
  ...entered,
}
type Name = keyof typeof columns
const family = { service: 'srv_fin_procurement_apply_list', columns }

/** The messages for empty fields of a line, in the order of the checks. Nothing else is checked. */
const objections: [Name, string][] = [
  ['apply_goods_name', '申请物资名称不能为空!'],
  ['apply_count', '申请数量不能为空!'],
  ['metering_unit', '计量单位不能为空!'],
  ['storage_place', '存放地点不能为空!'],
  ['predict_money', '预计占用金额不能为空!'],
  ['requirements', '物资用途及特殊要求不能为空!'],
]

const caption = '采购明细'
const card: Card<Name> = {
  head: 'apply_goods_name',
  second: [
    (row) =>
      `预计占用金额:${row.predict_money}${yuanIn(row.predict_money) === undefined ? '（未自动计入合计）' : ''}`,
    (row) => `申请数量:${row.apply_count}/${row.metering_unit}`,
  ],
}

export const procurementApplyListAdd = entry({
  title: '采购申请明细新增',
  columns,
  fields: [['apply_name', hidden], ['apply_dept', hidden], ['apply_dept_name', unsent], ...allOf(entered)],
  prefill: {
    apply_name: ({ params }) => params.apply_user,
    apply_dept: ({ params }) => params.apply_dept,
    apply_dept_name: ({ params }) => params.apply_dept_name,
  },
  lookups: { apply_dept: departments },
  actions: {
    return: { submitForm: false, check: ({ record }) => objections.find(([name]) => !record[name])?.[1] },
  },
})

export const newPurchases = lines({
  ...family,
  entry: 'procurementApplyListAdd',
  entryWith: ({ record: { apply_user, apply_dept, apply_dept_name } }) => ({
    apply_user,
    apply_dept,
    apply_dept_name,
  }),
  valueList: ['apply_name', 'apply_dept', ...allOf(entered)],
  by: { apply_no: 'apply_no' },
  caption,
  card,
})

export const storedPurchases = parts({
  ...family,
  ...storedLines,
  by: { apply_no: 'apply_no' },
  caption,
  card,
  detail: 'procurementApplyListDetail',
})

export const procurementApplyListDetail = plainDetail({
  ...family,
  title: '采购申请明细详情',
  fields: [
    'apply_dept',
    'apply_name',
    'apply_goods_name',
    'specifications_models',
    'apply_count',
    'metering_unit',
    'predict_money',
    'requirements',
    'file_no',
    'remark',
  ],
})
