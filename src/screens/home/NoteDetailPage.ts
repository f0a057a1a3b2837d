import { eq, type Response, type Row } from '../../backend/records'
import type { ListStatus } from '../../ui/PagedList'
import { Screen } from '../../ui/Screen'

/** One announcement or piece of news. */
export class NoteDetailPage extends Screen {
  category: string = this.navParams.get('category')
  isLoadingTip: ListStatus = 'loading'
  bulletin: Row = {}

  override ionViewDidLoad() {
    void this.getNnouncementListData()
  }

  async getNnouncementListData(): Promise<void> {
    const isWanted = this.asking('bulletin')
    this.isLoadingTip = 'loading'
    const answer = await this.ask(this.navParams.get('id'))
    if (!isWanted()) return
    this.isLoadingTip = answer ? 'list' : 'catch'
    this.bulletin = answer?.data?.[0] ?? {}
  }

  private async ask(id: unknown): Promise<Response | undefined> {
    if (!id) return {} // or the school would answer with any bulletin
    return this.api.post({
      serviceName: 'srv_oa_pubinfo_bulletin_select',
      queryMethod: 'selectByUser',
      colNames: ['*'],
      page: { pageNo: 1, rownumber: 3 },
      condition: [eq('id', id)],
    })
  }
}
