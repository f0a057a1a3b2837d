import { changing, eq, readingOne, textOf } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import type { Student } from '../../backend/users'

/** For the clerk who hands out campus cards: finds a student, and stores the number of the card. */
export class SchoolCardPage extends Screen {
  userSearchCard = ''
  /** The found student; none while the clerk searches. */
  currStudentInfo?: Student
  user_schoolcard = ''

  async getUserInfoByCard() {
    if (!this.userSearchCard) return this.api.presentToast('请输入身份证!')
    const student = await this.api.post(
      readingOne('srv_stu_student_info_basic_one', [eq('identity_no', this.userSearchCard)]),
    )
    if (!student) return this.api.presentToast('学生信息查询异常!')
    if (student.state === 'FAILURE')
      return this.api.presentToast(student.resultMessage || '学生信息查询异常!')
    if (!student.uid) return this.api.presentToast('无此学生信息,请检查身份证是否输入正确!')
    this.currStudentInfo = student
    this.user_schoolcard = textOf(student.phone_card)
    this.userSearchCard = ''
  }

  async saveInfomation() {
    const change = changing('srv_stu_student_info_basic', [eq('uid', this.currStudentInfo!.uid)], {
      phone_card: this.user_schoolcard,
    })
    const { isStored } = await this.write(change, { refusalTip: '提交失败,请稍候再试!' })
    if (!isStored) return
    this.api.presentToast('卡号已办理成功,继续办理下一个!')
    this.currStudentInfo = undefined
  }
}
