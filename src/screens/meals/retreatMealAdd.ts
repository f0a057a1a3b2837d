import { Screen } from '../../ui/screen/Screen'

/** No service takes a reason for a return, so this screen sends nothing and points to the refund request. */
export class retreatMealAdd extends Screen {
  reason = '不合胃口'
}
