import { Screen } from '../../ui/screen/Screen'

/** The text of a tapped notification that has no screen of its own. */
export class NoticeCommonDetailPage extends Screen<'NoticeCommonDetailPage'> {
  content = this.navParams.get('content')
}
