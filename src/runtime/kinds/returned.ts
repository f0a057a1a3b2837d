import { textOf, type Row } from '../../backend/records'
import type { SysUser } from '../../backend/users'

/** Whether an application waits for this user to correct it and hand it in again. */
export function isReturnedTo({ user_number, user_disp, real_name }: SysUser, application: Row): boolean {
  const { proc_state, create_user } = application
  // Some tables keep the number of who filed it, some the name, and some neither.
  const isOwn =
    !textOf(create_user) || [user_number, user_disp, real_name].map(textOf).includes(textOf(create_user))
  return isOwn && ['待提交', '返回开始'].includes(proc_state)
}
