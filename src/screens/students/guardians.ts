// A student's guardian record: two slots of four columns each, and the identity data that the student confirms.
import { isEmpty } from '../../backend/records'
import type { Value } from '../../backend/tables'
import type { GuardianRecord } from './tables'

export type Slot = 1 | 2
export const slots: Slot[] = [1, 2]

const parts = ['name', 'appellation', 'identity_card_type', 'identity_no'] as const
export type Guardian = Partial<Record<(typeof parts)[number], string | null>>

/** "请选择" is a choice like the others, and is stored as "0". */
const unchosen = { value: '0', disp: '请选择' }
export const appellations = [unchosen, '父亲', '母亲', '其他']
export const documentTypes = [unchosen, '居民身份证', '港澳台身份证', '其他']
export const yesOrNo = [unchosen, '是', '否']

export function guardianIn(record: GuardianRecord, slot: Slot): Guardian {
  return Object.fromEntries(parts.map((part) => [part, record[`guardians${slot}_${part}`]]))
}

/** Returns the four columns of one slot. Without a guardian they are null, which clears the slot. */
export function columnsOf(slot: Slot, guardian: Guardian = {}): GuardianRecord {
  return Object.fromEntries(parts.map((part) => [`guardians${slot}_${part}`, guardian[part] ?? null]))
}

/** Returns the message for the first missing field. The identity number can have any format: it may be foreign. */
export function objectionTo({
  name,
  appellation,
  identity_card_type,
  identity_no,
}: Guardian): string | undefined {
  if (!name) return '请输入家长姓名!'
  if (!isChosen(appellation)) return '请选择家长称谓!'
  if (!isChosen(identity_card_type)) return '请选择家长证件类型!'
  if (!identity_no) return '请输入家长身份证号!'
}

const isChosen = (value?: string | null) => !!value && value !== unchosen.value

/** The values that the student row and the person row have. */
export interface Held {
  name?: Value
  student_no?: Value
  identity_no?: Value
  identity_type?: Value
}

/** Returns values for the record's empty columns, from the student row and the person row. */
export function fillIn(
  record: GuardianRecord,
  { name, student_no, identity_no, identity_type }: Held,
): GuardianRecord {
  const held: GuardianRecord = {
    stu_name: name,
    stu_no: student_no,
    approved_student_no: student_no,
    student_card_type: identity_type,
    approved_document_type: identity_type,
    stu_identity_no: identity_no,
    approval_certificate_number: identity_no,
  }
  return Object.fromEntries(
    Object.entries(held).filter(
      ([column, value]) => isEmpty(record[column as keyof GuardianRecord]) && !isEmpty(value),
    ),
  )
}
