import { eq, readingOne } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { Screen } from '../../ui/screen/Screen'
import type { RoomOnDay } from './MeetingRoom'
import { freeSlots, isFree, tapSlot, timesOf } from './slots'

/** One meeting room on one day. The user chooses the time to book. */
export class MeetingRoomDetails extends Screen<'MeetingRoomDetails'> {
  room = this.shows(() => this.loadMeetingRoomDetailsListData(), {
    as: (room): RoomOnDay => room,
    onAnswer: () => {
      if (!isFree(this.free, this.taps)) this.taps = []
    },
    isOnDemand: true,
  })
  /** The accepted taps so far, as slot numbers. */
  taps: number[] = []

  get free() {
    return freeSlots(this.room.value ?? {})
  }

  /** After midnight, changes to the new day, as the list below does: nothing here shows which day it is. */
  override ionViewDidLoad() {
    const { data } = this.navParams
    this.onNewDay((yesterday) => {
      if (!String(data.use_date).startsWith(yesterday)) return
      data.use_date = String(data.use_date).replace(yesterday, NewDate(4)) // keeps the format
      this.taps = []
      void this.room.refresh({ isOther: true })
    })
  }

  /** Reads the room again on return, because the chosen time may just have been booked. */
  override ionViewWillEnter() {
    void this.room.refresh()
  }

  private async loadMeetingRoomDetailsListData() {
    const { room_id, use_date } = this.navParams.data
    if (!room_id || !use_date) return undefined
    return this.api.post(
      readingOne(
        'srv_oa_meeting_meeting_room_use',
        [eq('use_date', String(use_date).slice(0, 10)), eq('room_id', room_id)],
        { page: { pageNo: 1, rownumber: 10 } },
      ),
    )
  }

  selectone(slot: number) {
    const { taps, refusal } = tapSlot(this.free, this.taps, slot)
    this.taps = taps
    if (refusal) void this.app.stage.alert({ title: '', message: refusal, buttons: ['确定'] })
  }

  async openPage() {
    const times = timesOf(this.taps)
    if (!times) return this.api.presentToast('请至少选择一个时间段！')
    const { room_id, room_name } = this.room.value ?? {}
    const { use_date } = this.navParams.data
    await this.api.nativeOpenPage('meetingroomApplyAdd', { room_id, room_name, ...times, use_date })
  }
}
