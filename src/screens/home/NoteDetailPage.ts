import { firstRow } from '../../backend/Fact'
import { eq, reading, textOf } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** One announcement or piece of news. */
export class NoteDetailPage extends Screen<'NoteDetailPage'> {
  readonly category = textOf(this.navParams.get('category'))
  bulletin = this.shows(
    () =>
      this.api.select(
        reading('srv_oa_pubinfo_bulletin', [eq('id', this.navParams.get('id'))], {
          queryMethod: 'selectByUser',
          page: { pageNo: 1, rownumber: 3 },
        }),
      ),
    { as: firstRow },
  )
}
