// The choices and checks of the information form.
import { isUnset, textOf } from '../../backend/records'
import type { Value } from '../../backend/tables'
import type { SchoolTag } from '../../backend/deployment'

export const noIdentity = '无法获取人员信息，请联系管理员'

/** In the order of their codes, 1 to 5. The last one is used for every unknown code or name. */
export const banks = ['中国工商银行', '中国农业银行', '中国建设银行', '中国银行', '中国邮政银行']

export const setBankName = (code: unknown) =>
  !isUnset(code) ? (banks[Number(code) - 1] ?? banks.at(-1)) : undefined

export const setBankNum = (name: Value) => banks.indexOf(textOf(name)) + 1 || banks.length

export const clothesSizes: Record<SchoolTag, string[]> = {
  tavro: ['165#', '170#', '175#', '180#', '185#', '190#', '195#'],
  dresk: ['160#', '165#', '170#', '175#', '180#', '185#', '190#', '特大号'],
  pelmo: ['160#', '165#', '170#', '175#', '175#胖', '180#', '185#', '185#胖', '190#'],
}

export const shoeSizes = Array.from({ length: 14 }, (_, index) => String(33 + index))

/** The message for each empty column, in the order of the checks. */
export const required = {
  mobile_phone: '请填写电话号码！',
  qq: '请填写qq！',
  email: '请填写邮箱！',
  address: '请填写联系地址！',
  height: '请填写身高！',
  weight: '请填写体重！',
  blood_type: '请选择血型！',
  bank_category: '请选择银行！',
  bank_account: '请输入银行账号！',
  open_bank: '请输入开户网点！',
  clothes_size: '请选择衣服尺寸！',
  shoe_size: '请选择军训鞋码！',
}
