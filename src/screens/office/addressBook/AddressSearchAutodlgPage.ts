import { contains, reading } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { Screen } from '../../../ui/screen/Screen'
import { Search } from '../../../ui/lists/Search'

const searched = ['user_number', 'mobile', 'real_name', 'user_disp'] as const

/** Finds a user by part of a number or a name. The card of that user then replaces this screen. */
export class AddressSearchAutodlgPage extends Screen {
  search = new Search((keyword) =>
    this.api.selectRx(
      reading('srv_user_public_info', undefined, {
        page: { pageNo: 1, rownumber: 10 },
        relation_condition: { relation: 'OR', data: searched.map((column) => contains(column, keyword)) },
      }),
    ),
  )

  onItemSelect(item: RowOf<'srv_user_public_info'>) {
    return this.giveWayTo('AddressDetailPage', { ...item })
  }
}
