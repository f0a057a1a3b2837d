import type { Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { bookingOf, isFree } from './sections'

/** One classroom on one day. The user chooses the sections to book. */
export class ClassRoomDetails extends Screen<'ClassRoomDetails'> {
  /** The occupancy row. */
  showlist = this.navParams.data
  selectarr: number[] = []

  override ionViewDidLoad() {
    const { previousPage: _, ...room }: Row = this.navParams.data
    if (!Object.keys(room).length) this.api.presentToast('无法获取教室信息，详情请联系管理员！')
  }

  selectone(section: number) {
    if (!isFree(this.showlist, section)) return
    const others = this.selectarr.filter((other) => other !== section)
    this.selectarr = this.selectarr.includes(section) ? others : [...others, section]
  }

  async openPage() {
    if (!this.selectarr.length) return this.api.presentToast('请先选择节次！')
    await this.api.nativeOpenPage('classroomTakeAdd', { ...this.showlist, ...bookingOf(this.selectarr) })
  }
}
