// Shared by the screens of the fleet.
import { textarea, type Rules } from '../../runtime'

/** A weight or a mileage, with at most two decimals. It refuses "0" and accepts "0.00". */
export const quantity: Rules = {
  required: true,
  pattern: {
    regex: String.raw`^(([1-9][0-9]*)|(([0]\.\d{1,2}|[1-9][0-9]*\.\d{1,2})))$`,
    words: '大于0的数字，最多两位小数',
  },
}

export const remark = textarea('备注', undefined, { isPlain: true })

// Options for the fields of add forms. The columns have no rules, because the edit forms check nothing.
export const must = (rules?: Rules) => ({ rules: { required: true, ...rules } })
export const starred = { star: true }

export const addForm = { completeTip: '添加成功!' }
export const editForm = { save: '保存', completeTip: '保存成功!' }
