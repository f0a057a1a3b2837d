import { pages } from '../../ui/screen/pages'

const pickers = () => import('./pickers')

export default pages({
  AutodlgPage: [pickers, () => import('./RowPicker.vue')],
  UserSearchAutodlgPage: [pickers, () => import('./RowPicker.vue')],
  FinderListPage: [pickers, () => import('./FinderListPage.vue')],
  PopOverMenuPage: [pickers, () => import('./PopOverMenuPage.vue')],
  AutoexpPage: [() => import('./AutoexpPage'), () => import('./AutoexpPage.vue')],
  ImagePreview: [() => import('./ImagePreview'), () => import('./ImagePreview.vue')],
})
