import { Screen } from '../../ui/screen/Screen'

/** Sends nothing, because no service accepts the reason for a return. It only says where to request a refund. */
export class retreatMealAdd extends Screen {
  reason = '不合胃口'
  explanation = ''
}
