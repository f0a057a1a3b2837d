// Advice boxes, what people put into them, and the replies.
import { day, menu, numbered, type Area } from '../area'

const boxes = [
  ['YJX201807230001', '校长信箱', '教务处', 'T1003', '对学校发展、教学与管理的意见和建议'],
  ['YJX201807230002', '线上迎新', '信息中心', 'T1001', '新生报到、线上缴费中遇到的问题'],
  ['YJX201809010003', '食堂意见箱', '后勤处', 'T1002', '菜品、价格、卫生与服务'],
  ['YJX201809010004', '图书馆意见箱', '教务处', 'T1003', '购书建议、座位与开放时间'],
  ['YJX201903150005', '校园安全', '保卫处', 'T1007', '消防、交通与治安隐患'],
  ['YJX202009010006', '宿舍热水改造', '后勤处', 'T1002', '2020年热水改造期间的意见，已停止收集', '不可用'],
]

const advices = [
  [
    'S2001',
    3,
    '二楼窗口排队太长',
    '中午十二点前后二楼面食窗口要排二十分钟，建议增加一个窗口。',
    '部门审核',
    -1,
  ],
  ['S2002', 4, '考试周延长开放', '建议考试周图书馆开放到晚上十一点半。', '领导审批', -3],
  ['T1001', 5, '北门路灯不亮', '北门到停车场的三盏路灯坏了，晚上看不清路。', '完成', -12],
  ['S2006', 3, '希望增加清淡菜品', '窗口菜品偏油偏辣，希望每天有两个清淡的菜。', '完成', -20],
  ['S2003', 1, '取消早操', '建议取消早操。', '拒绝', -16],
  ['T1001', 1, '增设自行车棚', '教学楼B座前自行车乱停，建议增设车棚。', '待提交', -2],
  ['S2004', 2, '缴费后状态未更新', '微信缴费成功，但报到页面仍显示未缴费。', '部门审核', 0],
].map(([create_user, box, apply_name, content, proc_state, days]) => {
  const [box_id, advice_box_name] = boxes[Number(box) - 1]!
  const status = proc_state === '完成' ? '已完成' : proc_state === '领导审批' ? '处理中' : '待受理'
  return { create_user, box_id, advice_box_name, apply_name, content, status, proc_state, days: Number(days) }
})

export default (): Area => ({
  tables: {
    srv_oa_pubinfo_advice_box_info: {
      rows: boxes.map(
        ([advice_box_no, advice_box_name, dept_name, mgmt_user, description, status = '正常']) => ({
          advice_box_no,
          advice_box_name,
          dept_name,
          mgmt_dept_no: dept_name,
          mgmt_user,
          description,
          status,
          advicecount: advices.filter(({ box_id }) => box_id === advice_box_no).length,
          create_time: day(-300, '09:00'),
        }),
      ),
      add(row) {
        const advice_box_no = numbered(`YJX${day(0).replaceAll('-', '')}`, row.id)
        Object.assign(row, { advice_box_no, dept_name: row.mgmt_dept_no, advicecount: 0 })
      },
    },

    srv_oa_pubinfo_advice_apply: {
      people: ['create_user'],
      rows: advices.map(({ days, ...row }, index) => ({
        ...row,
        apply_no: numbered('YJ', index + 1),
        create_time: day(days, '08:45'),
      })),
      add(row, { school }) {
        const box = school.store
          .rows('srv_oa_pubinfo_advice_box_info')
          .find(({ advice_box_no }) => advice_box_no === row.box_id)
        if (box) box.advicecount = Number(box.advicecount) + 1
        Object.assign(row, {
          apply_no: numbered('YJ', row.id),
          advice_box_name: box?.advice_box_name ?? '',
          status: '待受理',
        })
      },
    },

    srv_oa_pubinfo_advice_reply: {
      people: ['create_user'],
      rows: [
        {
          advice_id: numbered('YJ', 3),
          apply_name: '北门路灯不亮',
          reply_type: '采纳',
          reply_content: '<p>路灯已于当天更换，感谢您的提醒。</p>',
          create_user: 'T1007',
          create_time: day(-11, '15:00'),
        },
      ],
    },

    userMenuService: [
      menu('意见箱', 'adviceBoxList', 'mail', { app_seq: 20 }),
      menu('我的意见', 'adviceApplyQueryList', 'chatboxEllipses', { app_seq: 21 }),
      menu('新增意见箱', 'adviceBoxAdd', 'fileTrayStacked', { for: 'staff' }),
      menu('回复意见', 'adviceReplyQueryAdd', 'arrowUndo', { for: 'staff' }),
    ],
  },
  processes: {
    'proc-oa-pubinfo-advice-apply': {
      title: '意见',
      about: 'apply_name',
      reasons: { 待提交: '请写明建议的位置和数量', 拒绝: '早操是体育课的一部分，不能取消' },
    },
  },
  rights: {
    srv_oa_pubinfo_advice_box_info_add: ({ user_type }) => user_type === '1',
    srv_oa_pubinfo_advice_reply_add: ({ user_type }) => user_type === '1',
  },
})
