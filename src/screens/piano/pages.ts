import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { UserInfoObj } from './piano'
import type { Application, Hour } from './tables'

declare module '../../backend/stage' {
  interface Params {
    PianoRoomOccupy: { userInfoObj?: UserInfoObj }
    PianoRoomOccupyDetails: { piano_no: Value; use_date: string; is_pro: Value; userInfoObj?: UserInfoObj }
    PianoRoomApply: { pianoArg: Hour; userInfoObj?: UserInfoObj }
    ToExamineDetails: { pianoArg: Application; proc_instance_no: Value }
    HasOrderPianoDetails: { pianoArg: Hour; userInfoObj?: UserInfoObj }
  }
}

export default pages({
  PianoRoomOrder: [() => import('./PianoRoomOrder'), () => import('./PianoRoomOrder.vue')],
  PianoRoomOccupy: [() => import('./PianoRoomOccupy'), () => import('./PianoRoomOccupy.vue')],
  PianoRoomOccupyDetails: [
    () => import('./PianoRoomOccupyDetails'),
    () => import('./PianoRoomOccupyDetails.vue'),
  ],
  PianoRoomApply: [() => import('./PianoRoomApply'), () => import('./PianoRoomApply.vue')],
  PianoRoomApproval: [
    () => import('./PianoRoomApproval'),
    () => import('../../campus/approval/ApprovalForm.vue'),
  ],
  ToExamineDetails: [() => import('./ToExamineDetails'), () => import('./ToExamineDetails.vue')],
  HasOrderPianoDetails: [() => import('./HasOrderPianoDetails'), () => import('./HasOrderPianoDetails.vue')],
})
