import { Screen } from '../../ui/screen/Screen'

/** The text of a tapped notification that has no screen of its own. */
export class NoticeCommonDetailPage extends Screen {
  content: string | undefined = this.navParams.get('content')
}
