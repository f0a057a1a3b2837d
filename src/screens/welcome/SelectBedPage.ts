import { charge_year, fee_enrollment_year } from '../../backend/deployment'
import { complaintAbout, firstRow, type Fact } from '../../backend/Fact'
import { adding, asc, changing, eq, isAnswered, textOf, type MoreOfRead } from '../../backend/records'
import type { RowOf, Service } from '../../backend/tables'
import { isStudent, type Student } from '../../backend/users'
import { noAnswerToRead } from '../../backend/writes'
import { bedMarks, roomsOffered, type BedMark } from './beds'
import { isEmpty, isSame, pick } from './values'
import { WelcomeScreen } from './WelcomeScreen'
import type { Dormitory } from './tables'

const roomService = 'srv_stu_dormitory_info_basic'
/** Noted from before the bed is written until its fee is: either answer can be lost, also for good. */
const choice = 'choice of a bed'

interface Offer {
  /** The student holds a bed, and can't choose again. */
  isSelBed: boolean
  /** Its number. */
  ownBed?: number
  /** Its fee is still to be written. */
  lacksFee: boolean
  rooms: Room[]
}

export interface Room extends Dormitory {
  beds: Fact<BedMark[]>
}

/** The choice of a bed in one of two rooms; for a student who has a bed, his room. */
export class SelectBedPage extends WelcomeScreen {
  offer = this.shows((_, isWanted) => this.readOffer(isWanted), { as: (offer) => offer })
  /** The place of the room, and the number of the bed, from 1. */
  chosen?: { room: number; bed: number } = undefined
  private uid?: string = undefined

  refreshLoaderIndex() {
    this.chosen = undefined
    void this.offer.refresh({ isOther: true })
  }

  isTicked(bedIndex: number, room: number) {
    return this.chosen?.room === room && this.chosen.bed === bedIndex + 1
  }

  selectchange(isTicked: boolean, bedIndex: number, room: number) {
    this.chosen = isTicked ? { room, bed: bedIndex + 1 } : undefined
  }

  async postselect() {
    const { lacksFee, ownBed, rooms } = this.offer.value!
    const { room: place, bed } = lacksFee ? { room: 0, bed: ownBed } : (this.chosen ?? {})
    const room = rooms[place ?? -1]
    if (!room || !bed) return this.api.presentToast('请选择床位！')
    const message = `您确认选择${textOf(room.room_name)}宿舍${bed}号床位吗？`
    if (!(await this.api.alertTips({ message }))) return
    if (await this.whileWriting(this.updateinfor(room, bed), '提交中...')) await this.finishStep('选择成功！')
    else if (await this.app.attempts.earlier(choice)) this.refreshLoaderIndex() // the bed may be his by now
  }

  private async readOffer(isWanted: () => boolean): Promise<Offer | undefined> {
    const user = await this.app.users.loadUser()
    if (!isWanted()) return undefined
    if (!user) return void this.api.mention(noAnswerToRead)
    if (!isStudent(user)) return void this.leave('非学生用户！')
    this.uid = user.uid

    const key = pick(user, 'user_number')
    const students = await this.read(isWanted, 'srv_stu_student_info_basic', key, '暂无学生信息')
    const student = students?.[0]
    if (!student) return students && { isSelBed: false, lacksFee: false, rooms: [] }
    const { dormitory_id: house_id, dormitory_bed_no: ownBed, gender } = student
    if (!isEmpty(house_id)) {
      const rooms = await this.read(isWanted, roomService, { house_id }, '暂无宿舍信息')
      const begun = await this.app.attempts.earlier(choice)
      const lacksFee = isSame(begun?.note?.house_id, house_id)
      const own = rooms?.slice(0, 1).map((room) => this.withBeds(room, ownBed))
      return own && { isSelBed: true, ownBed, lacksFee, rooms: own }
    }
    const open = { house_state: '空', dormitory_state: '是', distribution_sex: gender }
    const order = [asc('room_name' as const)]
    const candidates = await this.read(isWanted, roomService, open, '暂无宿舍信息', { order })
    if (!candidates) return undefined
    return { isSelBed: false, lacksFee: false, rooms: this.offered(candidates, student) }
  }

  private offered(candidates: Dormitory[], student: Student): Room[] {
    const rooms = roomsOffered(candidates, student)
    if (candidates.length && !rooms.length) void this.leave('没有可选的宿舍')
    return rooms.map((room) => this.withBeds(room))
  }

  private withBeds(room: Dormitory, ownBed?: number): Room {
    const beds = this.shows(() => this.select('srv_stu_dormitory_bed_num', { house_id: room.house_id }), {
      as: ({ data = [] }) => bedMarks(room, data, ownBed),
    })
    beds.begin()
    return { ...room, beds }
  }

  /** Undefined when the read has failed. */
  private async read<Of extends Service>(
    isWanted: () => boolean,
    service: Of,
    equal: RowOf<Of>,
    empty: string,
    more?: MoreOfRead<Of>,
  ): Promise<RowOf<Of>[] | undefined> {
    const answer = await this.select(service, equal, more)
    if (!isWanted()) return undefined
    this.api.mention(complaintAbout(answer, { empty }))
    return isAnswered(answer) ? (answer.data ?? []) : undefined
  }

  /** A bed stays written when its fee is not, which the next try then sends alone. */
  private async updateinfor({ house_id }: Room, dormitory_bed_no: number): Promise<boolean> {
    const { attempts } = this.app
    const finNo = await this.getDorFinNo(house_id)
    if (isEmpty(finNo)) return false
    if (!this.offer.value?.lacksFee) {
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
    const query = changing(`${roomService}_student`, [eq('uid', this.uid)], bed)
    return this.write({ ...query, colNames: ['*'] }, { successBy: 'state' })
  }

  private async getDorFinNo(house_id: unknown): Promise<unknown> {
    const answer = await this.select(roomService, { house_id })
    this.api.mention(complaintAbout(answer, { empty: '没有查询到选择宿舍的费用信息' }))
    return answer && firstRow(answer)?.fin_no
  }

  private updateDorFin(finNo: unknown) {
    const years = { chargeYear: charge_year, enrollmentYear: fee_enrollment_year }
    const fee = { uid: this.uid, ...years, finNo, finType: '住宿费' }
    return this.store({
      ...adding('srv_stu_dormitory_upd_payable', [fee]),
      queryMethod: 'add',
      interfaceName: undefined,
    })
  }
}
