import { eq, isAnswered, reading } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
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
export class OfficialDetail extends Screen {
  docId = this.navParams.get('id')
  document?: RowOf<'srv_oa_elec_doc_dispatching'> = undefined

  override ionViewDidLoad() {
    if (this.docId) void this.showOnceRead(() => this.getElecDocData())
  }

  private async getElecDocData(): Promise<boolean> {
    const answer = await this.api.post(
      reading('srv_oa_elec_doc_dispatching', [eq('id', this.docId)], {
        colNames: [...colNames],
        page: { pageNo: 1, rownumber: 3 },
      }),
    )
    this.document = answer?.data?.[0]
    return isAnswered(answer)
  }
}
