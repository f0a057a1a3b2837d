// What the screens for new students and the fee screens share.
import type { Api } from '../../backend/api'
import { charge_year } from '../../backend/deployment'
import { eq, reading, textOf, type ConditionOf, type MoreOfRead, type Response } from '../../backend/records'
import type { ColumnOf, RowOf, Service } from '../../backend/tables'
import type { PayStatics } from './tables'

declare module '../../backend/events' {
  interface Events {
    /** A step of the welcome has saved something, so the welcome's home screen reloads. */
    to_update_welcome_step: void
  }
}

/** Whether a step may be changed: 0 yes, 1 the online welcome has not opened yet, 2 it has ended. */
export type IsOpt = 0 | 1 | 2

/** Reads a student's green-channel applications of this year. Their column `uid` holds the user number. */
export const readGreenChannel = (
  api: Api,
  user_number: unknown,
  more?: MoreOfRead<'srv_stu_aid_financially_green_apply'>,
) => readOwn(api, 'srv_stu_aid_financially_green_apply', user_number, { school_year: charge_year }, more)

/** Reads a student's payment statistics of this year, by the account's uid. */
export const readPayStatics = (api: Api, uid: unknown, more?: MoreOfRead<'srv_fin_student_pay_statics'>) =>
  readOwn(api, 'srv_fin_student_pay_statics', uid, { charge_year }, more)

export const isPaidUp = (statics?: PayStatics) =>
  ['已缴清', '缴清结余'].includes(textOf(statics?.payment_status))

/** Reads the rows with this `uid`. Without a `uid` it sends nothing and resolves to undefined. */
export async function readOwn<Of extends Service>(
  api: Api,
  service: Of,
  uid: unknown,
  equal: RowOf<Of> = {},
  more?: MoreOfRead<Of>,
): Promise<Response<RowOf<Of>> | undefined> {
  if (!uid) return undefined
  return api.select(reading(service, conditionsOf<Of>({ uid, ...equal }), more))
}

/** Returns one condition for each column in `equal`: the column has that value. */
export function conditionsOf<Of extends Service>(equal: RowOf<Of>): ConditionOf<Of>[] {
  return Object.entries(equal).map(([colName, value]) => eq(colName as ColumnOf<Of>, value))
}
