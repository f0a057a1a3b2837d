import { eq, reading, textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { NewDate } from '../../backend/times'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'

export type RoomOnDay = RowOf<'srv_oa_meeting_meeting_room_use'>

/** Shows when each meeting room is free on a day. */
export class MeetingRoom extends Screen {
  private day = new Date()
  meetingRoomList = new PagedList((pageNo, pages) => this.loadMeetingRoomListData(pageNo, pages))

  get dateStarts() {
    return NewDate(4, this.day)
  }

  /** After midnight, the screen changes to the new day, unless the user has chosen another one. */
  override ionViewDidLoad() {
    this.onNewDay((yesterday) => {
      if (this.dateStarts !== yesterday) return
      this.day = new Date()
      void this.meetingRoomList.refresh({ isOther: true })
    })
  }

  /** Reads the rooms again on return, because the user may just have booked one. */
  override ionViewWillEnter() {
    void this.meetingRoomList.reread()
  }

  setSelectData(direction: 'pre' | 'next') {
    const day = new Date(this.day)
    day.setDate(day.getDate() + (direction === 'pre' ? -1 : 1))
    this.day = day
    void this.meetingRoomList.refresh({ isOther: true })
  }

  alertMeetingRoomInfo({ room_name }: RoomOnDay) {
    const message = `会议室名称：${textOf(room_name)}`
    return this.api.alertSingleTips({ title: '会议室信息', message, btntext: '确定' })
  }

  openPage({ room_id, use_date }: RoomOnDay) {
    return this.api.nativeOpenPage('MeetingRoomDetails', { room_id, use_date })
  }

  private loadMeetingRoomListData(pageNo: number, pages: number) {
    return this.api.select(
      reading('srv_oa_meeting_meeting_room_use', [eq('use_date', this.dateStarts)], {
        page: { pageNo, rownumber: 10 * pages },
      }),
    )
  }
}
