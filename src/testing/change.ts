import { userListJson } from '../backend/userList'
import type { FormField } from '../runtime'
import { pickRecord } from '../runtime/pickers'
import { settled } from './settled'

/** Changes the value of a field, as a user would. For a picker, the test provides the row to choose. */
export async function change(field: FormField) {
  const { editor, inputType, notBefore } = field.info
  const value = String(field.value ?? '')
  const others: Partial<Record<typeof editor, unknown>> = {
    date: '2026-06-01',
    datetime: notBefore ? '2026-06-01 08:00:00' : '2026-05-29 08:00:00', // a period of one working day
    user_list: userListJson([{ user_number: 'T1008', user_disp: '郑洁' }]),
    filelist: value === 'F-stall' ? 'F-seal' : 'F-stall',
    select: field.options.find((option) => String(option.value) !== value)?.value ?? '2',
  }
  if (editor === 'finder') await pickRecord(field)
  else field.value = others[editor] ?? (inputType ? `${Number(value) + 1}` : `${value}改`)
  await settled()
}
