// What the welcome of new students and the fee screens know of each other.
import type { Api } from '../../backend/api'
import { charge_year } from '../../backend/deployment'
import { eq, reading, type ConditionOf, type MoreOfRead, type Response } from '../../backend/records'
import type { ColumnOf, RowOf, Service } from '../../backend/tables'
import type { PayStatics } from './tables'

declare module '../../backend/events' {
  interface Events {
    /** A step of the welcome has saved something, so the hub loads again. */
    to_update_welcome_step: void
  }
}

/** Whether a step may be changed: 0 yes, 1 the online welcome has not opened yet, 2 it has ended. */
export type IsOpt = 0 | 1 | 2

/** This year's green-channel applications of a student. Their column `uid` holds the user number. */
export const readGreenChannel = (
  api: Api,
  user_number: unknown,
  more?: MoreOfRead<'srv_stu_aid_financially_green_apply'>,
) => readOwn(api, 'srv_stu_aid_financially_green_apply', user_number, { school_year: charge_year }, more)

/** This year's payment statistics of a student, by the account's uid. */
export const readPayStatics = (api: Api, uid: unknown, more?: MoreOfRead<'srv_fin_student_pay_statics'>) =>
  readOwn(api, 'srv_fin_student_pay_statics', uid, { charge_year }, more)

export const isPaidUp = (statics?: PayStatics) => ['已缴清', '缴清结余'].includes(statics?.payment_status)

/** The rows with this `uid`. Without one nothing is sent, which counts as no answer. */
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

/** The conditions that columns equal these values. */
export function conditionsOf<Of extends Service>(equal: RowOf<Of>): ConditionOf<Of>[] {
  return Object.entries(equal).map(([colName, value]) => eq(colName as ColumnOf<Of>, value))
}
