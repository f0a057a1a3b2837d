import type { Row } from '../../backend/records'
import { PersonalPage } from './PersonalPage'

/** A student's person and student record. */
export class PersonDetailPage extends PersonalPage {
  override photoLabel = '头像'
  private student?: Row = undefined

  override async ionViewDidLoad() {
    const { users, stored } = this.app
    for (const record of [users.userBasics, users.userStuInfo]) {
      if (!record) this.api.presentToast('无人员基本信息，请联系管理员', 'bottom')
    }
    void users.loadUser()
    const answer = await users.loadUserStuInfo(await stored.get('user_id'))
    if (answer?.state === 'FAILURE') this.api.presentToast(answer.resultMessage)
    else this.student = answer?.data?.[0]
  }

  get rows(): [string, unknown][] {
    const { userBasics, userStuInfo } = this.app.users
    // Students move: only the row that was read just now says where somebody lives.
    const student: Row = this.student ?? { ...userStuInfo, ...userBasics, room_name: '' }
    return [
      ['姓名:', student.person_name],
      ['学号:', student.student_no],
      ['性别:', student.gender],
      ['系别:', student.dept_name],
      ['专业:', student.major_name],
      ['宿舍:', student.room_name],
      ['班级:', student.class_name],
      ['QQ:', student.qq],
      ['手机:', student.homep_hone],
      ['邮箱:', student.email],
      ['校园卡号:', student.phone_card || '无'],
    ]
  }
}
