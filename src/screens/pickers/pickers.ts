import { isSameText, reading, type Condition, type Response, type Row } from '../../backend/records'
import type { Params } from '../../backend/stage'
import type { ColumnOf, RowOf } from '../../backend/tables'
import type { SelectedItem } from '../../backend/userList'
import { Screen } from '../../ui/screen/Screen'
import { Search } from '../../ui/lists/Search'

type Column = ColumnOf<'srv_user_disp'>
type User = RowOf<'srv_user_disp'>

/** The base of pickers: searches rows by keyword, and shows one column of each. */
abstract class Picker<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  labelAttribute = 'user_disp'
  search = new Search((keyword) => this.getResults(keyword))

  protected abstract getResults(keyword: string): Promise<Response | undefined>

  /** Closes the picker with the tapped row. */
  onItemSelect(row: Row): unknown {
    return this.close(row)
  }

  protected findUsers(colNames: (Column | '*')[], condition: Condition<Column>[], rownumber: number) {
    return this.api.selectRx(
      reading('srv_user_disp', condition, { colNames, page: { pageNo: 1, rownumber } }),
    )
  }
}

const named = (keyword: string): Condition<Column> => ({
  colName: 'query_str',
  ruleType: 'like',
  value: keyword,
})

/** Picks the record for a field of a declared screen, or a user if it was opened without `search`. */
export class AutodlgPage extends Picker<'AutodlgPage'> {
  override labelAttribute = this.navParams.get('label') ?? 'user_disp'

  protected getResults(keyword: string): Promise<Response | undefined> {
    const search = this.navParams.get('search')
    return search ? search(keyword) : this.findUsers(['*'], keyword ? [named(keyword)] : [], 15)
  }
}

/** Picks one user. */
export class UserSearchAutodlgPage extends Picker {
  protected getResults(keyword: string) {
    return this.findUsers(['uid', 'user_number', 'user_disp', 'query_str'], [named(keyword)], 10)
  }
}

/** Picks several users. Only "确定" returns the list. */
export class FinderListPage extends Picker<'FinderListPage'> {
  selectedItems = [...(this.navParams.get('selectedItems') ?? [])]

  protected getResults(keyword: string) {
    const colNames: Column[] = ['user_number', 'user_disp', 'uid', 'query_str']
    return this.findUsers(colNames, keyword ? [named(keyword)] : [], 15)
  }

  override onItemSelect(user: User) {
    const isChosen = this.selectedItems.some(({ user_number }) => isSameText(user_number, user.user_number))
    if (!isChosen) this.selectedItems.push(user as SelectedItem)
  }

  removeItem(index: number) {
    this.selectedItems.splice(index, 1)
  }

  onOk() {
    return this.close(this.selectedItems)
  }
}

/** The overflow menu of a screen. Closes with the name of the tapped action. */
export class PopOverMenuPage extends Screen<'PopOverMenuPage'> {
  items = this.navParams.get('items') ?? []
}
