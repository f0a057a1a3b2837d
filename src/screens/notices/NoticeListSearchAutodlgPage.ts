import { contains, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { Search } from '../../ui/lists/Search'
import type { MyNotice } from './notice'

/** Finds notices, read or not, by a part of their title or text. */
export class NoticeListSearchAutodlgPage extends Screen {
  search = new Search((keyword) =>
    this.api.selectRx(
      reading('srv_mynotice_send', undefined, {
        queryMethod: 'selectByUser',
        page: { pageNo: 1, rownumber: 10 },
        relation_condition: {
          relation: 'OR',
          data: [contains('title', keyword), contains('notice_content', keyword)],
        },
      }),
    ),
  )

  onItemSelect(notice: MyNotice) {
    return this.giveWayTo('NoticeDetailPage', { ...notice })
  }
}
