import { reading, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { Search } from '../../ui/lists/Search'

/** Finds notices, read or not, by a part of their title or text. */
export class NoticeListSearchAutodlgPage extends Screen {
  search = new Search((keyword) => this.getResults(keyword))

  onItemSelect(notice: Row) {
    return this.giveWayTo('NoticeDetailPage', { ...notice })
  }

  private async getResults(keyword: string): Promise<Row[]> {
    const { data } = await this.api.selectRx(
      reading('srv_mynotice_send', undefined, {
        queryMethod: 'selectByUser',
        page: { pageNo: 1, rownumber: 10 },
        relation_condition: {
          relation: 'OR',
          data: [
            { colName: 'title', ruleType: '[like]', value: keyword },
            { colName: 'notice_content', ruleType: '[like]', value: keyword },
          ],
        },
      }),
    )
    return data ?? []
  }
}
