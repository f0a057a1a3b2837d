// What the school publishes for everybody: announcements and news.
import { day, picture, type Area } from '../area'

const done = { proc_state: '完成', is_banner_disp: '否', stick: 2, publish_dept: 'D01', publisher: '王老师' }

export default (): Area => ({
  tables: {
    srv_oa_pubinfo_bulletin: {
      rows: [
        {
          ...done,
          category: '公告',
          title: '图书馆延长开放时间',
          content: '<p>考试周期间，图书馆开放至 23:00。</p>',
          create_time: day(0, '09:10'),
        },
        {
          ...done,
          category: '公告',
          title: '校园卡充值点调整',
          content: '<p>一食堂充值点迁至二楼服务台。</p>',
          create_time: day(-2, '14:00'),
        },
        {
          ...done,
          category: '公告',
          title: '机房维护公告',
          content: '<p>本周日 0:00 至 6:00 机房停机维护。</p>',
          file_no: 'F-rooms',
          create_time: day(-4, '11:30'),
        },
        {
          ...done,
          category: '公告',
          title: '冬季作息时间表',
          content: '<p>自下周一起执行冬季作息时间。</p>',
          stick: 1,
          create_time: day(-20, '08:00'),
        },
        {
          ...done,
          category: '新闻',
          title: '我校学生在软件设计大赛中获奖',
          content: '<p>信息工程系代表队获得一等奖。</p>',
          banner_img: picture('trophy'),
          is_banner_disp: '是',
          banner_disp_order: 1,
          create_time: day(-1, '10:00'),
        },
        {
          ...done,
          category: '新闻',
          title: '新实训楼正式启用',
          content: '<p>新实训楼共六层，设有二十四间实训室。</p>',
          banner_img: picture('business'),
          is_banner_disp: '是',
          banner_disp_order: 2,
          create_time: day(-3, '15:40'),
        },
        {
          ...done,
          category: '新闻',
          title: '艺术系举办新年音乐会',
          content: '<p>音乐会将在大礼堂举行，欢迎全校师生观看。</p>',
          banner_img: picture('musicalNotes'),
          is_banner_disp: '是',
          banner_disp_order: 3,
          create_time: day(-5, '19:00'),
        },
        {
          ...done,
          category: '新闻',
          title: '校园马拉松圆满结束',
          content: '<p>三百余名师生参加了比赛。</p>',
          banner_img: picture('walk'),
          create_time: day(-9, '12:00'),
        },
      ],
      mine: () => true,
    },

    srv_qvfile_service: [
      {
        file_no: 'F-rooms',
        src_name: '受影响机房.txt',
        fileurl: '/notices/rooms.txt',
        text: '101、102、205\n',
      },
    ],
  },
})
