import { eq, reading } from '../../backend/records'
import { statusAfter, type ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import type { BulletinRow } from './bulletins'

/** One announcement or piece of news. */
export class NoteDetailPage extends Screen {
  category: string = this.navParams.get('category')
  isLoadingTip: ListStatus = 'loading'
  bulletin: BulletinRow = {}

  override ionViewDidLoad() {
    void this.getNnouncementListData()
  }

  async getNnouncementListData(): Promise<void> {
    const isWanted = this.asking('bulletin')
    this.isLoadingTip = 'loading'
    const answer = await this.ask(this.navParams.get('id'))
    if (!isWanted()) return
    this.isLoadingTip = statusAfter(answer)
    this.bulletin = answer?.data?.[0] ?? {}
  }

  private async ask(id: unknown) {
    if (!id) return {} // the server ignores an empty condition and would send any bulletin
    return this.api.post(
      reading('srv_oa_pubinfo_bulletin', [eq('id', id)], {
        queryMethod: 'selectByUser',
        page: { pageNo: 1, rownumber: 3 },
      }),
    )
  }
}
