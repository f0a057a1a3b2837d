import type { Services } from '../../backend/services'
import { isStudent } from '../../backend/users'

/** Reloads the data of a user card: the account, and for a student the class, found by the given column. */
export async function loadUserCard(
  { api, users }: Services,
  studentBy: 'uid' | 'user_number',
): Promise<void> {
  const user = await users.loadUser()
  if (user && !Object.keys(user).length) return api.mention('没有您的用户信息!')
  if (!isStudent(user)) return
  const answer = await users.loadUserStuInfo(studentBy === 'uid' ? user!.uid : undefined)
  if (answer?.state === 'FAILURE') api.mention(answer.resultMessage)
  else if (answer && !answer.data?.length) api.mention('暂时没有您的学生信息!')
}
