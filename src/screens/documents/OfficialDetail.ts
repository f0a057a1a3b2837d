import { eq, isAnswered, reading, type Row } from '../../backend/records'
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
  document?: Row = undefined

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
