import { firstRow } from '../../backend/Fact'
import type { Person, Student } from '../../backend/users'
import { PersonalPage } from './PersonalPage'

/** The profile of a student, from the person record and the student record. */
export class PersonDetailPage extends PersonalPage {
  override photoLabel = '头像'
  profile = this.shows(
    async () => {
      const { users, stored } = this.app
      void users.loadUser()
      return users.loadUserStuInfo(await stored.get('user_id'))
    },
    { as: firstRow, tells: { silence: '', empty: '无人员基本信息，请联系管理员' } },
  )

  get rows(): [string, unknown][] {
    const { userBasics, userStuInfo } = this.app.users
    const fresh = this.profile.value
    // The cached rows share some columns, so personal and student data stay separate. The fresh row overrides both.
    const person: Person = { ...userBasics, ...fresh }
    const student: Student = { ...userStuInfo, ...fresh }
    return [
      ['姓名:', person.person_name],
      ['学号:', student.student_no],
      ['性别:', person.gender],
      ['系别:', student.dept_name],
      ['专业:', student.major_name],
      ['宿舍:', fresh?.room_name], // not from a cached row: the student may have changed rooms
      ['班级:', student.class_name],
      ['QQ:', person.qq],
      ['手机:', person.homep_hone],
      ['邮箱:', person.email],
      ['校园卡号:', student.phone_card || (this.profile.isKnown || userStuInfo ? '无' : '')],
    ]
  }
}
