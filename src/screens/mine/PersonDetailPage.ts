import type { Row } from '../../backend/records'
import { PersonalPage } from './PersonalPage'

/** A student's person and student record. */
export class PersonDetailPage extends PersonalPage {
  override photoLabel = '头像'
  private student?: Row = undefined

  get rows(): [string, unknown][] | undefined {
    const { userBasics, userStuInfo } = this.app.users
    if (!userBasics && !userStuInfo && !this.student) return undefined
    // Students move: only the row that was read just now says where somebody lives.
    const student: Row = { ...userStuInfo, ...userBasics, room_name: '', ...this.student }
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

  protected override async getUserInfo() {
    const { users, stored } = this.app
    void users.loadUser()
    const answer = await users.loadUserStuInfo(await stored.get('user_id'))
    if (answer?.state === 'FAILURE') return this.api.presentToast(answer.resultMessage)
    if (answer && !answer.data?.length) {
      this.api.presentToast('无人员基本信息，请联系管理员')
    }
    this.student = answer && (answer.data?.[0] ?? {})
  }
}
