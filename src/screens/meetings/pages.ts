import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'

declare module '../../backend/stage' {
  interface Params {
    MeetingRoomDetails: { room_id: Value; use_date: Value }
  }
}

export default {
  ...pages({
    MeetingRoom: [() => import('./MeetingRoom'), () => import('./MeetingRoom.vue')],
    MeetingRoomDetails: [() => import('./MeetingRoomDetails'), () => import('./MeetingRoomDetails.vue')],
  }),
  ...generatedPages(
    () => import('./reservations'),
    ['meetingroomApplyList', 'meetingroomApplyAdd', 'meetingroomApplyDetail', 'meetingroomApplyUpdate'],
  ),
  ...generatedPages(
    () => import('./meetings'),
    ['meetingApplyList', 'meetingApplyAdd', 'meetingApplyDetail'],
  ),
  ...generatedPages(
    () => import('./minutes'),
    [
      'minutesPublishApplyList',
      'minutesPublishApplyAdd',
      'minutesPublishApplyDetail',
      'minutesPublishApplyUpdate',
    ],
  ),
}
