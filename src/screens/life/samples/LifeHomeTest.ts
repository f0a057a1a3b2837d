import { asc, eq, isAnswered, reading } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { Screen } from '../../../ui/screen/Screen'

/** A developer's test screen: a bar of majors, and the first students of the chosen one. */
export class LifeHomeTest extends Screen {
  /** The panel of all majors is open. */
  show = false
  majors: RowOf<'srv_tch_bscinfo_major_info'>[] = []
  active = 0
  studentlist: RowOf<'srv_stu_student_info_basic_one'>[] = []

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.selectstudy())
  }

  change() {
    this.show = !this.show
  }

  async handdata(index: number) {
    this.show = false
    this.active = index
    const isWanted = this.asking('students')
    const { major_name } = this.majors[index]!
    if (!major_name) return
    const answer = await this.api.post(
      reading('srv_stu_student_info_basic_one', [eq('major_name', major_name)], {
        page: { pageNo: 1, rownumber: 5 },
      }),
    )
    if (!answer || !isWanted()) return
    if (answer.data?.length) this.studentlist = answer.data
    else this.api.mention(answer.data ? '此专业暂无人员' : answer.resultMessage)
  }

  private async selectstudy() {
    const answer = await this.api.post(
      reading('srv_tch_bscinfo_major_info', undefined, { order: [asc('create_time')] }),
    )
    if (!answer?.data) this.api.mention(answer?.resultMessage)
    this.majors = answer?.data ?? []
    if (this.majors.length) void this.handdata(0)
    return isAnswered(answer)
  }
}
