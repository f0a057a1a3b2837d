// The lists of the life circle: the discussion tab, one circle, and what the user has written.
import { eq } from '../../../backend/records'
import { plainList, rows, text, type ChildrenInfo } from '../../../runtime'
import { fleaMarket, posts } from './boards'
import CircleHead from './CircleHead.vue'
import CircleRow from './CircleRow.vue'
import PostRow from './PostRow.vue'

const columns = { theme_type: text(), circle_id: text(), circle_type: text(), file_url: text() }

const pictures: ChildrenInfo<'file_url'> = {
  service: 'srv_qvfile_service',
  by: { file_no: 'file_url' },
  into: 'children',
  pageSize: 3,
  query: () => ({ colNames: ['src_name', 'fileurl', 'file_no'] }),
}

const cards = { columns, card: PostRow, children: pictures }
const postCards = { ...cards, service: posts.service, detail: 'CircleDetail' }
const isPost = eq('theme_type', 'theme')

const entry = (label: string, url: string) => ({ label, place: 'menu', link: { url } }) as const
const menu = {
  myComment: entry('我的回复', 'myCommentInfoList'),
  myTheme: entry('我的发帖', 'myThemeInfoList'),
  newGoods: entry('发布二手信息', 'goodsInfoAdd'),
  newTheme: entry('发布新贴', 'themeInfoAdd'),
}

const circles = (type: string) =>
  rows({
    service: 'srv_life_circle_info_basic',
    columns,
    where: [eq('circle_type', type)],
    card: CircleRow,
    detail: 'themeInfoDetail',
  })

export const themeInfoList = plainList({
  ...postCards,
  title: '讨论',
  where: [isPost],
  actions: menu,
  tabs: {
    myall: { label: '全部', proc_data_type: 'myall' },
    xinsheng: { label: '新生', proc_data_type: 'xinsheng' },
    banji: { label: '班级圈', proc_data_type: 'banji', rows: circles('班级圈') },
    laoxiang: { label: '老乡圈', proc_data_type: 'laoxiang', rows: circles('老乡圈') },
    ershou: {
      label: '二手',
      proc_data_type: 'ershou',
      rows: rows({ ...cards, service: fleaMarket.service, detail: 'CircleDetailSecond' }),
    },
  },
})

export const themeInfoDetail = plainList({
  ...postCards,
  title: '生活圈',
  slots: { above: CircleHead },
  where: [isPost, ({ params }) => eq('circle_id', params.id)],
})

const mine = (title: string, type: 'theme' | 'comment') =>
  plainList({
    ...postCards,
    title,
    service: 'srv_life_circle_theme_info_my',
    where: [({ user }) => eq('create_user', user.user_number), eq('theme_type', type)],
    orders: [{ colName: 'create_time', orderType: 'DESC' }],
    actions: menu,
  })

export const myThemeInfoList = mine('我的发帖', 'theme')
export const myCommentInfoList = mine('我的回复', 'comment')
