import { complaintAbout } from '../../backend/Fact'
import type { Services } from '../../backend/services'
import { isStudent, type SysUser } from '../../backend/users'

/**
 * Reloads the data of a user card: the account, and for a student the class, found by the given column. Resolves to the
 * account, or to undefined without an answer.
 */
export async function loadUserCard(
  { api, users }: Services,
  studentBy: 'uid' | 'user_number',
): Promise<SysUser | undefined> {
  const user = await users.loadUser()
  if (user && !Object.keys(user).length) api.mention('没有您的用户信息!')
  if (!isStudent(user)) return user
  const answer = await users.loadUserStuInfo(studentBy === 'uid' ? user!.uid : undefined)
  api.mention(complaintAbout(answer, { silence: '', empty: '暂时没有您的学生信息!' }))
  return user
}
