import type { Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** A demonstration of the record picker. It sends nothing. */
export class AutoexpPage extends Screen {
  user_info: Row = {}

  async pick() {
    Object.assign(this.user_info, await this.app.stage.modal('AutodlgPage'))
  }
}
