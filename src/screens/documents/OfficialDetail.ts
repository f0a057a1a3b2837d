import { firstRow } from '../../backend/Fact'
import { eq, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

const colNames = [
  'id',
  'addressee',
  'content',
  'copy_to',
  'post_number',
  'post_office',
  'reports_to',
  'send_time',
  'title',
  'suffix',
] as const

/** A document laid out as an official paper. */
export class OfficialDetail extends Screen<'OfficialDetail'> {
  document = this.shows(
    () =>
      this.api.select(
        reading('srv_oa_elec_doc_dispatching', [eq('id', this.navParams.get('id'))], {
          colNames: [...colNames],
          page: { pageNo: 1, rownumber: 3 },
        }),
      ),
    { as: firstRow },
  )
}
