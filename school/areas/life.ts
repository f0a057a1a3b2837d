// The life tab's banners, and the life circle: circles, posts, second-hand goods, comments and likes.
import { day, menu, picture, Refusal, sample, valueOf, type Area, type Ask, type Table } from '../area'
import { isToPickUp, linesOf } from '../mall'
import { namedIn } from '../owners'
import { matches, page, type Row } from '../query'
import { kindOf } from '../store'

const themes = 'srv_life_circle_theme_info'
const goods = 'srv_life_flea_market_goods_info'
const goodsComments = 'srv_life_flea_market_goods_comment'

/** The posts or the second-hand goods: their table, and the tables of their likes and comments with the foreign key. */
interface Board {
  table: string
  likes: [table: string, key: string]
  comments: [table: string, key: string]
}
const circle: Board = {
  table: themes,
  likes: ['srv_life_circle_theme_upvote', 'theme_id'],
  comments: [themes, 'parent_id'],
}
const market: Board = {
  table: goods,
  likes: ['srv_life_flea_market_goods_upvote', 'goods_id'],
  comments: [goodsComments, 'goods_id'],
}

const circles = [
  ['校园广场', '全校圈', 'school', 3268, '全校同学都在这里。'],
  ['软件技术1班', '班级圈', 'codeSlash', 42, '班级通知、作业讨论和<b>日常分享</b>。'],
  ['音乐表演1班', '班级圈', 'musicalNotes', 28, '排练安排和演出消息。'],
  ['陕西老乡会', '老乡圈', 'home', 156, '乡党们，放假一起拼车回家。'],
  ['四川老乡会', '老乡圈', 'flame', 98, '周末约火锅。'],
] as const

const posts: [author: string, circle_id: number, title: string, text: string, more?: Row][] = [
  ['S2004', 3, '周五晚上迎新音乐会', '七点在音乐厅，不用门票，欢迎大家来听！', { file_url: 'LIFE_CONCERT' }],
  ['S2007', 1, '新生求助：报到要带什么？', '除了录取通知书和身份证，还需要准备照片吗？'],
  ['S2003', 2, '数据库课程设计组队', '还差一位同学，会写前端的优先。'],
  [
    'S2005',
    1,
    '图书馆三楼捡到一把伞',
    '蓝色长柄，已经交到一楼服务台。',
    { file_url: 'LIFE_UMBRELLA', is_anonymous: '是' },
  ],
  [
    'S2003',
    1,
    'C语言循环求助',
    '下面这行为什么只输出一次？\nfor(int i=0;i<n;i++);\nprintf("%d\\n", i);\n期末考试 & 作业都会用到，谢谢！',
  ],
  ['S2006', 4, '寒假拼车回西安', '还有两个座位，考完试第二天早上出发。'],
  ['T1006', 1, '宿舍用电安全提醒', '请不要使用大功率电器，离开宿舍时关闭电源。', { is_no_upvote: '是' }],
]

const offers = [
  [
    'S2005',
    '山地自行车',
    '娱乐用品',
    '八新',
    260,
    '骑了一年，刚换过刹车，送车锁。',
    { file_url: 'LIFE_BICYCLE' },
  ],
  ['S2006', '会计学基础教材', '学习用品', '九五新', 15, '有少量笔记。', { is_transaction: '是' }],
] as const

const files = {
  LIFE_BANNERS: [picture('cart'), picture('restaurant', 1), picture('gift', 2)],
  LIFE_CONCERT: [picture('musicalNotes'), picture('mic'), picture('people'), picture('ticket')],
  LIFE_UMBRELLA: [picture('umbrella')],
  LIFE_BICYCLE: [picture('bicycle')],
}

const presets = { is_anonymous: '否', is_no_upvote: '否', is_no_comment: '否', read_type: '全部可见' }
const comment = { ...presets, theme_name: '评论', parent_id: 1, circle_id: 3, path: '/1/' }

const isOwn = namedIn('create_user')

export default (): Area => ({
  tables: {
    userMenuService: [
      menu('专业测试页', 'LifeHomeTest', 'flask', sample(920)),
      menu('生活圈样例', 'LivingCircleHomePage', 'chatbubbles', sample(921)),
      menu('全部班级样例', 'MajorsListAllPage', 'albums', sample(922)),
      menu('班级主页样例', 'ClassHomePage', 'people', sample(923)),
    ],
    srv_qvfile_service: Object.entries(files).flatMap(([file_no, paths]) =>
      paths.map((fileurl, index) => ({
        file_no,
        fileurl,
        src_name: `${index + 1}.png`,
        create_user: 'S2004',
      })),
    ),

    srv_rear_mall_pictures_manage: [{ pic_type: 'LIFE_HMOE', state: '正常', file_url: 'LIFE_BANNERS' }],
    srv_rear_mall_delivery_parcel_fund: [{ topname: '助学基金', fund: 12860.5 }],
    srv_rear_mall_order_basic_home: orderCounts,

    life_circles: {
      hidden: true,
      rows: circles.map(([circle_name, circle_type, icon, usercount, circle_introduction], index) => ({
        circle_name,
        circle_type,
        img_url: picture(icon),
        usercount,
        circle_introduction,
        create_time: day(-200 - index, '09:00'),
      })),
    },
    srv_life_circle_info_basic: ({ school: { store } }) =>
      store.rows('life_circles').map((row) => ({
        ...row,
        themecount: pointingAt(row, store.rows(themes), 'circle_id').filter(isPost).length,
      })),

    [themes]: {
      rows: [
        ...posts.map(([create_user, circle_id, theme_name, theme_content, more], index) => ({
          ...presets,
          ...{
            create_user,
            circle_id,
            theme_name,
            theme_content,
            theme_type: 'theme',
            path: `/${index + 1}/`,
          },
          ...{ read_count: 86 - index * 11, create_time: day(-1 - index, '18:20'), ...more },
        })),
        {
          ...comment,
          theme_type: 'comment',
          theme_content: '需要提前占座吗？',
          create_user: 'S2003',
          create_time: day(-1, '19:02'),
        },
        {
          ...comment,
          ...{
            theme_type: 'reply',
            theme_content: '提前十分钟到就行。',
            reply_id: posts.length + 1,
            reply_user: 'S2003',
          },
          ...{ create_user: 'S2004', create_time: day(-1, '19:15') },
        },
        {
          ...comment,
          ...{ theme_type: 'comment', theme_content: '会有民乐吗？', is_anonymous: '是' },
          ...{ create_user: 'S2005', create_time: day(-1, '20:40') },
        },
        {
          ...comment,
          ...{ theme_type: 'reply', theme_content: '有，压轴就是。' },
          ...{ reply_id: posts.length + 3, reply_user: 'S2005' },
          ...{ create_user: 'S2004', create_time: day(-1, '20:52') },
        },
      ],
      add: (row, ask) => {
        if (isPost(row)) row.path = `/${row.id}/`
        else mustExist(circle, row.parent_id, ask)
        // The app doesn't know the author of an anonymous comment, and so can't send whom a reply to it answers.
        if (row.reply_id) row.reply_user ||= find(circle, row.reply_id, ask)?.create_user
      },
    },
    [goods]: {
      rows: offers.map(
        (
          [create_user, goods_name, goods_type, condition_type, goods_price, goods_description, more],
          index,
        ) => ({
          ...presets,
          ...{ create_user, goods_name, goods_type, condition_type, goods_price, goods_description },
          ...{ applicant_phone: `1380000${create_user.slice(1)}`, is_transaction: '否', read_count: 24 },
          ...{ create_time: day(-2 - index, '12:40'), ...more },
        }),
      ),
    },
    [goodsComments]: {
      rows: [
        {
          goods_id: 1,
          comment_content: '可以试骑吗？',
          is_anonymous: '否',
          create_user: 'S2003',
          create_time: day(-1, '08:10'),
        },
      ],
      add: (row, ask) => mustExist(market, row.goods_id, ask),
    },
    [circle.likes[0]]: likes(circle, ['S2003', 'S2005']),
    [market.likes[0]]: likes(market, ['S2003']),
  },

  services: {
    [themes]: served(
      circle,
      (row, { query, school }) => query.proc_data_type !== 'xinsheng' || isNewStudent(row, school),
    ),
    [goods]: served(market),
    [`${themes}_my`]: (ask) => answer(circle, themes, ask, (row) => isAuthor(row, ask)),
    [`${themes}_read`]: (ask) => readOne(circle, ask),
    [`${goods}_read`]: (ask) => readOne(market, ask),
    [`${themes}_list`]: (ask) => answer(circle, themes, asAsker(ask)),
    [goodsComments]: (ask) => (kindOf(ask.query) ? undefined : answer(market, goodsComments, ask)),
  },
})

/** Returns the table of a board's likes. These users like its first row. Nobody can like a row twice. */
function likes(board: Board, users: string[]): Table {
  const [table, key] = board.likes
  return {
    rows: users.map((create_user) => ({ [key]: 1, create_user })),
    add: (like, ask) => {
      const liked = mustExist(board, like[key], ask)
      if (liked.is_no_upvote === '是') throw new Refusal('此帖禁止点赞')
      const before = pointingAt(liked, ask.school.store.rows(table), key)
      if (before.some((row) => isAuthor(row, ask))) throw new Refusal('您已经点过赞了')
    },
  }
}

function served(board: Board, isWanted: (row: Row, ask: Ask) => boolean = () => true) {
  return (ask: Ask) => {
    if (kindOf(ask.query)) return undefined
    return answer(board, board.table, ask, (row) => isWanted(row, ask))
  }
}

/** Returns one row, and counts the read. For a comment's `id`, as "我的回复" sends it, it returns the post. */
function readOne(board: Board, ask: Ask): Row {
  const named = find(board, valueOf(asAsker(ask).query, 'id'), ask)
  const row = named?.parent_id ? find(board, named.parent_id, ask) : named
  if (row) row.read_count = Number(row.read_count ?? 0) + 1
  const query = { condition: [{ colName: 'id', value: row?.id ?? '' }] }
  return answer(board, board.table, { ...ask, query })
}

/** Checks and removes the condition on `create_user`, which here names the user who asks, not the author. */
function asAsker(ask: Ask): Ask {
  if (valueOf(ask.query, 'create_user') !== ask.user.user_number) throw new Refusal('查询用户与登录用户不符')
  const condition = ask.query.condition?.filter(({ colName }) => colName !== 'create_user')
  return { ...ask, query: { ...ask.query, condition } }
}

/**
 * Returns the wanted rows of a board, or of its comments. A reply doesn't name the user whom it answers if that user is
 * anonymous in the same thread. Only that user reads their own name.
 */
function answer(board: Board, table: string, ask: Ask, isWanted: (row: Row) => boolean = () => true): Row {
  const { store } = ask.school
  const nameless = store.rows(table).filter((row) => row.is_anonymous === '是')
  const isNameless = ({ reply_user, reply_id }: Row) =>
    reply_user !== ask.user.user_number &&
    nameless.some(
      (row) =>
        row.create_user === reply_user && [row.id, row.reply_id].map(String).includes(String(reply_id)),
    )
  const found = store
    .visible(table, ask, isWanted)
    .map((row) => (isNameless(row) ? { ...row, reply_user: null } : row))
    .filter((row) => matches(row, ask.query))
  return page(
    found.map((row) => shown(board, row, ask)),
    ask.query,
  )
}

function shown(board: Board, row: Row, ask: Ask): Row {
  const author = ask.school.account(row.create_user) // none if the row is anonymous
  const related = ([table, key]: Board['likes']) => pointingAt(row, ask.school.store.rows(table), key)
  return {
    read_count: 0,
    ...row,
    nickname: author?.user_disp ?? null,
    portrait_url: author?.photo_url ?? null,
    upvote_count: related(board.likes).length,
    upvote_id: related(board.likes).find((like) => isAuthor(like, ask))?.id ?? null,
    comment_count: related(board.comments).length,
  }
}

function mustExist(board: Board, id: unknown, ask: Ask): Row {
  const row = find(board, id, ask)
  if (!row) throw new Refusal('帖子已经删除')
  return row
}

const find = ({ table }: Board, id: unknown, { school }: Ask) =>
  school.store.rows(table).find((row) => String(row.id) === String(id))

const pointingAt = ({ id }: Row, rows: Row[], key: string) =>
  rows.filter((row) => String(row[key]) === String(id))
const isAuthor = (row: Row, { user }: Ask) => isOwn(row, user)

function isPost(row: Row): boolean {
  return row.theme_type === 'theme'
}

/** Returns whether the author is a new student, that is, of the latest enrolment year. */
function isNewStudent({ create_user }: Row, { store }: Ask['school']): boolean {
  const students = store.rows('srv_stu_student_info_basic')
  const youngest = Math.max(...students.map((row) => Number(row.enrollment_year)))
  return students.some((row) => row.user_number === create_user && row.enrollment_year === youngest)
}

function orderCounts({ school, user }: Ask): Row[] {
  const orders = school.store
    .rows('srv_rear_mall_order_basic')
    .filter((row) => row.create_user === user.user_number && row.is_parent !== '是')
  const count = (state: RegExp) => orders.filter((row) => state.test(String(row.order_status))).length
  const counts = {
    dfk: count(/待付款/),
    dfh: count(/准备中|制作中/),
    psz: count(/已发货|部分发货/),
    dzq: orders.filter((order) => linesOf(school, order).some(isToPickUp)).length,
    td: orders.filter((order) =>
      linesOf(school, order).some(({ back_state }) => /^待/.test(String(back_state))),
    ).length,
  }
  return [{ create_user: user.user_number, ...counts }]
}
