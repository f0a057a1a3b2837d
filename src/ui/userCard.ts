import type { Services } from '../backend/services'

/** Reads again what a user card shows: the account, and for a student the class. */
export async function loadUserCard({ api, users }: Services): Promise<void> {
  const user = await users.loadUser()
  if (String(user?.user_type) !== '2') return
  const answer = await users.loadUserStuInfo(user!.uid)
  if (answer?.state === 'FAILURE') api.presentToast(answer.resultMessage)
  else if (answer && !answer.data?.length) api.presentToast('暂时没有您的学生信息!')
}
