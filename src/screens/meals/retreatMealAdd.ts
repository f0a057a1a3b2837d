import { Screen } from '../../ui/screen/Screen'

/** Sends nothing, because no service accepts the reason for a return. It only refers to the refund request. */
export class retreatMealAdd extends Screen {
  reason = '不合胃口'
}
