// Announcements and news for everybody. Some are shown as banners.
import { day, picture, type Area } from '../area'
import type { Row } from '../query'

const done = { proc_state: '完成', is_banner_disp: '否', stick: 2 }

const announcements = (): Row[] => [
  {
    title: '冬季作息时间表',
    content: `<p>自下周一起执行冬季作息时间：</p>
      <table><tr><th>节次</th><th>时间</th></tr><tr><td>第一节</td><td>8:20 – 9:05</td></tr>
      <tr><td>第二节</td><td>9:15 – 10:00</td></tr><tr><td>下午第一节</td><td>14:00 – 14:45</td></tr></table>`,
    publish_dept: 'D03',
    publisher: '刘芳',
    stick: 1,
    create_time: day(-20, '08:00'),
  },
  {
    title: '关于寒假期间学生宿舍封闭管理与留校登记的通告',
    content: '<p>寒假期间宿舍统一封闭，确需留校的同学请于本周五前到学生处登记。</p>',
    publish_dept: 'D05',
    publisher: '周静',
    create_time: day(-12, '16:05'),
  },
  {
    title: '食堂满意度调查开始',
    banner_img: picture('restaurant', 4),
    content: '<p>欢迎在一食堂、二食堂入口处填写问卷。</p>',
    publish_dept: 'D02',
    publisher: '李四',
    create_time: day(-7, '12:20'),
  },
  {
    title: '机房维护公告',
    content: '<p>本周日 0:00 至 6:00 机房停机维护，受影响的机房见附件。</p>',
    file_no: 'F-rooms',
    publish_dept: 'D01',
    publisher: '王老师',
    create_time: day(-4, '11:30'),
  },
  {
    title: '校园卡充值点调整',
    banner_img: picture('card', 3),
    content: '<p>一食堂充值点迁至二楼服务台。</p>',
    publish_dept: 'D08',
    publisher: '陈师傅',
    create_time: day(-2, '14:00'),
  },
  {
    title: '图书馆延长开放时间',
    banner_img: picture('book', 1),
    content: `<p>考试周期间，图书馆开放至 <b>23:00</b>，自习座位可在一楼服务台预约。</p>
      <p>详情见 <a href="https://library.campus.example/">图书馆网站</a>。</p>`,
    publish_dept: 'D03',
    publisher: '刘芳',
    create_time: day(0, '09:10'),
  },
]

const news = (): Row[] => [
  {
    title: '校园马拉松圆满结束',
    content: '<p>三百余名师生参加了比赛，最小的选手刚满十八岁。</p>',
    banner_img: picture('walk', 1),
    publish_dept: 'D10',
    publisher: '周静',
    create_time: day(-9, '12:00'),
  },
  {
    title: '图书馆新增三千册电子图书',
    content: '<p>使用校园账号即可在线阅读。</p>',
    banner_img: picture('library'),
    publish_dept: 'D03',
    publisher: '刘芳',
    create_time: day(-7, '10:15'),
  },
  {
    title: '艺术系举办新年音乐会',
    content: '<p>音乐会将在大礼堂举行，欢迎全校师生观看。</p>',
    banner_img: picture('musicalNotes', 1),
    is_banner_disp: '是',
    banner_disp_order: 3,
    publish_dept: 'D10',
    publisher: '刘洋',
    create_time: day(-5, '19:00'),
  },
  {
    title: '新实训楼正式启用',
    content: '<p>新实训楼共六层，设有二十四间实训室。</p>',
    banner_img: picture('business', 3),
    is_banner_disp: '是',
    banner_disp_order: 2,
    publish_dept: 'D02',
    publisher: '李四',
    create_time: day(-3, '15:40'),
  },
  {
    title: '我校学生在软件设计大赛中获奖',
    content: '<p>信息工程系代表队以一款课程助手获得一等奖。</p>',
    banner_img: picture('trophy', 2),
    is_banner_disp: '是',
    banner_disp_order: 1,
    publish_dept: 'D09',
    publisher: '王老师',
    create_time: day(-1, '10:00'),
  },
]

export default (): Area => ({
  tables: {
    srv_oa_pubinfo_bulletin: {
      rows: [
        ...announcements().map((row) => ({ ...done, category: '公告', ...row })),
        ...news().map((row) => ({ ...done, category: '新闻', ...row })),
      ],
      mine: () => true,
    },

    srv_qvfile_service: [
      {
        file_no: 'F-rooms',
        create_user: 'T1001',
        src_name: '受影响机房.txt',
        fileurl: '/notices/rooms.txt',
        text: '101、102、205\n',
      },
    ],
  },
})
