import { pages } from '../../ui/screen/pages'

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
