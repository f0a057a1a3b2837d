import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'

/** A demonstration of the record picker. Its "提交" button does nothing. */
export class AutoexpPage extends Screen {
  user_info: RowOf<'srv_user_disp'> = {}

  async pick() {
    Object.assign(this.user_info, await this.app.stage.modal('AutodlgPage'))
  }
}
