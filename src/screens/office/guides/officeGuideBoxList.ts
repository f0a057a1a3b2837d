import { plain, plainList, text } from '../../../runtime'

/** The guide categories page by page. Schools' menus name either this screen or `officeGuideType`. */
export const officeGuideBoxList = plainList({
  title: '办事分类',
  service: 'srv_oa_pubinfo_office_guide_info_count',
  columns: { info_category: text(), category_count: text() },
  orders: undefined,
  detail: 'officeGuideQueryList',
  card: { picture: '/assets/img/icon_office.png', head: 'info_category', badge: plain('category_count') },
})
