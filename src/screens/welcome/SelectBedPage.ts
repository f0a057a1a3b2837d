import type { Entry } from '../../backend/notebook'
import { charge_year, fee_enrollment_year } from '../../backend/deployment'
import { complaintAbout, firstRow, itself, untold, type Fact } from '../../backend/Fact'
import { adding, asc, changing, eq, isEmpty, textOf, type Query, type Response } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { isStudent, type Student } from '../../backend/users'
import { noAnswerToRead } from '../../backend/writes'
import { bedMarks, choice, roomsOffered, taken, type BedMark } from './beds'
import { noIdentity } from './information'
import { pick } from './values'
import { WelcomeScreen } from './WelcomeScreen'
import type { Dormitory } from './tables'

const roomService = 'srv_stu_dormitory_info_basic'

export interface Room extends Dormitory {
  beds: Fact<BedMark[]>
}

/** The student chooses a bed in one of two rooms. If the student already has a bed, only its room shows. */
export class SelectBedPage extends WelcomeScreen {
  private user = this.shows(() => this.readUser(), { as: itself })
  student = this.shows((user) => this.select('srv_stu_student_info_basic', pick(user, 'user_number')), {
    after: this.user,
    as: firstRow,
    tells: { empty: '暂无学生信息' },
  })
  rooms = this.shows((student) => this.selectRooms(student), {
    after: this.student,
    as: ({ data = [] }) => this.roomsAmong(data),
    onAnswer: (answer) =>
      this.student.value && this.api.mention(complaintAbout(answer, { empty: '暂无宿舍信息' })),
  })
  /** The index of the room, and the number of the bed, from 1. */
  chosen?: { room: number; bed: number } = undefined
  /** An earlier choice of a bed, whose fee is perhaps not stored. */
  private begun?: Entry = undefined

  /** The student has a bed, and can't choose again. */
  get isSelBed() {
    return !isEmpty(this.student.value?.dormitory_id)
  }

  /** The student has a bed, but its fee may still have to be sent. */
  get lacksFee() {
    return this.isSelBed && !!this.begun
  }

  refreshLoaderIndex() {
    this.chosen = undefined
    void this.user.refresh({ isOther: true })
  }

  isTicked(bedIndex: number, room: number) {
    return this.chosen?.room === room && this.chosen.bed === bedIndex + 1
  }

  selectchange(isTicked: boolean, bedIndex: number, room: number) {
    this.chosen = isTicked ? { room, bed: bedIndex + 1 } : undefined
  }

  async postselect() {
    const own = { room: 0, bed: this.student.value?.dormitory_bed_no }
    const { room: place, bed } = (this.lacksFee ? own : this.chosen) ?? {}
    const room = this.rooms.value?.[place ?? -1]
    if (!room || !bed) return this.api.presentToast('请选择床位！')
    const message = `您确认选择${textOf(room.room_name)}宿舍${bed}号床位吗？`
    if (!(await this.api.alertTips({ message }))) return
    const choosing = this.updateinfor(room, bed)
    // Not dismissable: a user who goes back could choose a second bed, and would have to pay for both.
    if (await this.app.stage.whileLoading(choosing, '提交中...', { isDismissable: false }))
      return this.finishStep('选择成功！')
    if (await this.app.notebook.find(choice))
      this.refreshLoaderIndex() // the student may have the bed by now
    else if (!this.lacksFee) {
      // Probably another student was faster. This read isn't awaited, so that the user can choose another bed at once.
      void room.beds.refresh().then(() => {
        const index = Number(bed) - 1
        if (room.beds.value?.[index] === taken && this.isTicked(index, place!)) this.chosen = undefined
      })
      return
    }
    this.app.events.publish('to_update_welcome_step')
  }

  private async readUser() {
    const user = await this.app.users.loadUser()
    if (!user) return void this.api.mention(noAnswerToRead)
    return isStudent(user) ? user : void this.leave('非学生用户！')
  }

  private async selectRooms(student?: Student): Promise<Response<Dormitory> | undefined> {
    if (!student) return { data: [] }
    this.begun = await this.app.notebook.find(choice)
    if (this.isSelBed) return this.select(roomService, { house_id: student.dormitory_id })
    // Without it, no room would be found, and the student would read that there are none.
    if (isEmpty(student.gender)) return void (await this.leave(noIdentity))
    const open = { house_state: '空', dormitory_state: '是', distribution_sex: student.gender }
    return this.select(roomService, open, { order: [asc('room_name')] })
  }

  private roomsAmong(rows: Dormitory[]): Room[] {
    const rooms = this.isSelBed ? rows.slice(0, 1) : roomsOffered(rows, this.student.value ?? {})
    if (rows.length && !rooms.length) void this.leave('没有可选的宿舍')
    return rooms.map((room) => ({ ...room, beds: this.bedsOf(room) }))
  }

  private bedsOf(room: Dormitory): Fact<BedMark[]> {
    const ownBed = this.isSelBed ? this.student.value?.dormitory_bed_no : undefined
    const beds = this.shows(() => this.select('srv_stu_dormitory_bed_num', { house_id: room.house_id }), {
      as: ({ data = [] }) => bedMarks(room, data, ownBed),
      tells: untold,
    })
    beds.begin()
    return beds
  }

  /** Stores the bed, then its fee. If only the fee fails, the next attempt sends only the fee. */
  private async updateinfor({ house_id }: Room, dormitory_bed_no: Value): Promise<boolean> {
    const { notebook } = this.app
    const finNo = await this.getDorFinNo(house_id)
    if (isEmpty(finNo)) return false
    if (!this.lacksFee) {
      const isFirst = !(await notebook.find(choice)) // otherwise an earlier choice may still arrive
      await notebook.put({ what: choice })
      const { isStored, answer } = await this.takeBed({ dormitory_id: house_id, dormitory_bed_no })
      if (!isStored && answer && isFirst) await notebook.strike(choice)
      if (!isStored) return false
    }
    const { isStored, answer } = await this.updateDorFin(finNo)
    // If the fee alone is refused, it is probably already stored or not due. The user can retry on this screen, but
    // isn't asked again after leaving it.
    if (isStored || (answer && this.lacksFee)) await notebook.strike(choice)
    return isStored
  }

  /**
   * Stores the bed. With `once` it waits up to a minute for the response, because the fee is only sent after that. The
   * user isn't asked about an earlier choice, because the screen shows whether it was stored.
   */
  private takeBed(bed: { dormitory_id: unknown; dormitory_bed_no: unknown }) {
    const query = changing(`${roomService}_student`, [eq('uid', this.user.value?.uid)], bed)
    return this.write({ ...query, colNames: ['*'] }, { once: { inSilence: true } })
  }

  private async getDorFinNo(house_id: Value): Promise<unknown> {
    const answer = await this.select(roomService, { house_id })
    this.api.mention(complaintAbout(answer, { empty: '没有查询到选择宿舍的费用信息' }))
    return answer && firstRow(answer)?.fin_no
  }

  private updateDorFin(finNo: unknown) {
    const years = { chargeYear: charge_year, enrollmentYear: fee_enrollment_year }
    const fee = { uid: this.user.value?.uid, ...years, finNo, finType: '住宿费' }
    const update: Query = {
      ...adding('srv_stu_dormitory_upd_payable', [fee]),
      queryMethod: 'add',
      interfaceName: undefined,
    }
    return this.write(update, { once: false })
  }
}
