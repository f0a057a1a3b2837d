import type { Api, OneRow } from '../../../backend/api'
import { eq, readingOne, type Condition, type Row } from '../../../backend/records'
import type { ColumnOf, RowOf, Service, Value } from '../../../backend/tables'
import type { Services } from '../../../backend/services'
import { isStudent, type SysUser } from '../../../backend/users'

import type { Entry } from '../tables'

type Student = RowOf<'srv_stu_student_info_basic_one'>

// A person's data comes from the address book, which lists the staff, or from the account and any student record.

export const addressBook = 'srv_oa_pubinfo_addrbook_info'
export const noOwnEntry = '没有您的通讯录信息,请联系管理员!'

/** Resolves to the row, to {} if there is none, to a refusal, or to undefined if there is no response. */
export async function readOne<Of extends Service>(
  api: Api,
  service: Of,
  key: Condition<ColumnOf<Of>>,
): Promise<OneRow<RowOf<Of>> | undefined> {
  if (!key.value) return {} as RowOf<Of> // the server ignores an empty condition, and would send another person's row
  return api.post(readingOne(service, [key]))
}

export const readEntry = (api: Api, uid: unknown) => readOne(api, addressBook, eq('person_id', uid))
export const isMissing = (row: Row) => !Object.keys(row).length

/** Returns the signed-in user's id and type. Right after a login, the account may have to be read first. */
export async function ownAccount({ stored, users }: Services): Promise<{ uid?: Value; isStudent: boolean }> {
  const [uid, user_type] = await Promise.all([stored.get('user_id'), stored.get('user_type')])
  const user = uid ? { uid, user_type } : await users.getSysUserInfo()
  return { uid: user?.uid, isStudent: isStudent(user) }
}

/** The data on the card of a person. */
export interface Card extends Entry {
  user_disp?: Value
}

export function cardOfEntry(entry: Entry): Card {
  return { ...entry, user_disp: [entry.name, entry.department].filter(Boolean).join('/') }
}

export function cardOfAccount(account: SysUser, student?: Student): Card {
  return {
    ...account,
    user_disp: account.user_disp || account.real_name,
    cellphone_no: account.mobile,
    name: student?.name || account.real_name || account.user_disp, // staff have no student record
    gender: student?.gender ?? account.gender,
  }
}
