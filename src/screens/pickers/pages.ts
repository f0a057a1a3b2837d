import { pages } from '../../ui/screen/pages'
import type { Response } from '../../backend/records'
import type { SelectedItem } from '../../backend/userList'

declare module '../../backend/stage' {
  interface Params {
    AutodlgPage: { label: string; search: (keyword: string) => Promise<Response | undefined> }
    ImagePreview: { fileurl: string; readonly?: boolean }
    FinderListPage: { selectedItems: SelectedItem[] }
    PopOverMenuPage: { items: { name: string; label: string }[] }
  }
}

const pickers = () => import('./pickers')

export default pages({
  AutodlgPage: [pickers, () => import('./RowPicker.vue')],
  UserSearchAutodlgPage: [pickers, () => import('./RowPicker.vue')],
  FinderListPage: [pickers, () => import('./FinderListPage.vue')],
  PopOverMenuPage: [pickers, () => import('./PopOverMenuPage.vue')],
  AutoexpPage: [() => import('./AutoexpPage'), () => import('./AutoexpPage.vue')],
  ImagePreview: [() => import('./ImagePreview'), () => import('./ImagePreview.vue')],
})
