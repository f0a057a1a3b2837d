import { charge_year, fee_enrollment_year } from '../../backend/deployment'
import { adding, asc, changing, eq, textOf, type MoreOfRead } from '../../backend/records'
import type { RowOf, Service } from '../../backend/tables'
import { isStudent, type Student, type SysUser } from '../../backend/users'
import { noAnswerToRead } from '../../backend/writes'
import { bedMarks, roomsOffered, type BedMark } from './beds'
import { isEmpty, isSame, pick } from './values'
import { WelcomeScreen } from './WelcomeScreen'
import type { Dormitory } from './tables'

const roomService = 'srv_stu_dormitory_info_basic'
/** Noted from before the bed is written until its fee is: either answer can be lost, also for good. */
const choice = 'choice of a bed'

export interface Room extends Dormitory {
  bed_array: BedMark[]
}

/** The choice of a bed in one of two rooms; for a student who has a bed, his room. */
export class SelectBedPage extends WelcomeScreen {
  stuInfos: Student = {}
  /** The student holds a bed, and can't choose again. */
  isSelBed = false
  /** Its fee is still to be written. */
  lacksFee = false
  dors: Room[] = []
  select_Dor?: Room
  /** The number of the chosen bed, from 1. */
  select_index?: number
  /** Not `showOnceRead`: a pull empties the screen, so every load can end in the retry panel. */
  hasFailed = false

  private user: SysUser = {}

  override ionViewDidLoad() {
    this.refreshLoaderIndex()
  }

  refreshLoaderIndex() {
    this.hasFailed = false
    this.dors = []
    this.select_Dor = this.select_index = undefined
    void this.app.stage.whileLoading(this.initfn(this.asking('load')), '加载中...')
  }

  isTicked(bedIndex: number, roomIndex: number) {
    return this.select_Dor === this.dors[roomIndex] && this.select_index === bedIndex + 1
  }

  selectchange(isTicked: boolean, bedIndex: number, roomIndex: number) {
    this.select_Dor = isTicked ? this.dors[roomIndex] : undefined
    this.select_index = isTicked ? bedIndex + 1 : undefined
  }

  async postselect() {
    const room = this.lacksFee ? this.dors[0] : this.select_Dor
    const bed = this.lacksFee ? this.stuInfos.dormitory_bed_no : this.select_index
    if (!room || !bed) return this.api.presentToast('请选择床位！')
    const message = `您确认选择${textOf(room.room_name)}宿舍${bed}号床位吗？`
    if (!(await this.api.alertTips({ message }))) return
    if (await this.whileWriting(this.updateinfor(room, bed), '提交中...')) await this.finishStep('选择成功！')
    else if (await this.app.attempts.earlier(choice)) this.refreshLoaderIndex() // the bed may be his by now
  }

  private async initfn(isWanted: () => boolean) {
    const read = async <Of extends Service>(
      service: Of,
      equal: RowOf<Of>,
      empty: string,
      more?: MoreOfRead<Of>,
    ) => {
      const answer = await this.select(service, equal, more)
      if (!isWanted()) return []
      const rows = this.rowsIn(answer, { empty })
      this.hasFailed = !rows
      return rows ?? []
    }

    const user = await this.app.users.loadUser()
    if (!isWanted()) return
    this.hasFailed = !user
    if (!user) return this.api.mention(noAnswerToRead)
    if (!isStudent(user)) return void this.leave('非学生用户！')
    this.user = user

    const [student] = await read('srv_stu_student_info_basic', pick(user, 'user_number'), '暂无学生信息')
    if (!student) return
    this.stuInfos = student
    this.isSelBed = !isEmpty(student.dormitory_id)
    const begun = await this.app.attempts.earlier(choice)
    this.lacksFee = this.isSelBed && isSame(begun?.note?.house_id, student.dormitory_id)

    if (this.isSelBed) {
      const rows = await read(roomService, { house_id: student.dormitory_id }, '暂无宿舍信息')
      if (rows[0]) this.show([{ ...rows[0], bed_array: bedMarks(rows[0], rows, student.dormitory_bed_no) }])
    } else {
      const open = { house_state: '空', dormitory_state: '是', distribution_sex: student.gender }
      const candidates = await read(roomService, open, '暂无宿舍信息', { order: [asc('room_name')] })
      if (candidates.length) this.handalldorinfor(candidates)
    }
  }

  private handalldorinfor(candidates: Dormitory[]) {
    const offered = roomsOffered(candidates, this.stuInfos)
    if (offered.length) this.show(offered.map((room) => ({ ...room, bed_array: [] })))
    else void this.leave('没有可选的宿舍')
  }

  private show(rooms: Room[]) {
    this.dors = rooms
    for (const room of this.dors) void this.selecteddormitorylist(room)
  }

  private async selecteddormitorylist(room: Room) {
    const answer = await this.select('srv_stu_dormitory_bed_num', { house_id: room.house_id })
    if (!this.dors.includes(room)) return
    const freeBeds = this.rowsIn(answer, { empty: '' })
    const ownBed = this.isSelBed ? this.stuInfos.dormitory_bed_no : undefined
    if (freeBeds) room.bed_array = bedMarks(room, freeBeds, ownBed)
  }

  /** A bed stays written when its fee is not, which the next try then sends alone. */
  private async updateinfor({ house_id }: Room, dormitory_bed_no: number): Promise<boolean> {
    const { attempts } = this.app
    const finNo = await this.getDorFinNo(house_id)
    if (isEmpty(finNo)) return false
    if (!this.lacksFee) {
      await attempts.remember(choice, { house_id })
      const { isStored, answer } = await this.takeBed({ dormitory_id: house_id, dormitory_bed_no })
      if (!isStored && answer) await attempts.settle(choice)
      if (!isStored) return false
    }
    if (!(await this.updateDorFin(finNo))) return false
    await attempts.settle(choice)
    return true
  }

  private takeBed(bed: { dormitory_id: unknown; dormitory_bed_no: unknown }) {
    const query = changing(`${roomService}_student`, [eq('uid', this.user.uid)], bed)
    return this.write({ ...query, colNames: ['*'] }, { successBy: 'state' })
  }

  private async getDorFinNo(house_id: unknown): Promise<unknown> {
    const answer = await this.select(roomService, { house_id })
    return this.rowsIn(answer, { empty: '没有查询到选择宿舍的费用信息' })?.[0]?.fin_no
  }

  private updateDorFin(finNo: unknown) {
    const years = { chargeYear: charge_year, enrollmentYear: fee_enrollment_year }
    const fee = { uid: this.user.uid, ...years, finNo, finType: '住宿费' }
    return this.store({
      ...adding('srv_stu_dormitory_upd_payable', [fee]),
      queryMethod: 'add',
      interfaceName: undefined,
    })
  }
}
