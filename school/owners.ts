// Access rules for tables whose rows belong to certain users.
import type { Row } from './query'
import type { School } from './school'

export const isStaff = (user: Row) => String(user.user_number).startsWith('T')
export const isStudent = (user: Row) => user.user_type === '2'
export const isFleetStaff = (user: Row) => isStaff(user) && user.dept_name === '后勤处'

/** Allows a row if one of these columns holds the user's number, `uid` or identity number. */
export const namedIn =
  (...columns: string[]) =>
  (row: Row, { user_number, uid, id_card }: Row) =>
    columns.some((column) => row[column] != null && [user_number, uid, id_card].includes(String(row[column])))

/** Returns whether the user drives a car that was dispatched for this application. `driver_name` is the driver's `uid`. */
export function isDriverFor({ car_apply_no }: Row, { uid }: Row, { store }: School): boolean {
  const own = store.rows('srv_rear_driver_config').filter(({ driver_name }) => driver_name === uid)
  return store
    .rows('srv_rear_car_send')
    .some(
      (car) => car.car_apply_no === car_apply_no && own.some(({ driver_no }) => driver_no === car.driver_no),
    )
}
