import { textOf } from '../../backend/records'
import type { Cells } from '../../backend/tables'
import type { SysUser } from '../../backend/users'

/** Returns whether an application waits for this user to correct and resubmit it. */
export function isReturnedTo(
  { user_number, user_disp, real_name }: SysUser,
  application: Cells<'proc_state' | 'create_user'>,
): boolean {
  const { proc_state, create_user } = application
  // Depending on the table, `create_user` holds the applicant's number, the name, or nothing.
  const isOwn =
    !textOf(create_user) || [user_number, user_disp, real_name].map(textOf).includes(textOf(create_user))
  return isOwn && ['待提交', '返回开始'].includes(textOf(proc_state))
}
