// Market stalls on campus.
import { day, menu, numbered, picture, type Area } from '../area'

const first = {
  create_user: 'S2001',
  apply_type: '个人',
  applicant: 'S2001',
  apply_dept: '信息工程系',
  noise_effect: '否',
  traffic_block: '否',
}

export default (): Area => ({
  tables: {
    srv_oa_publicity_market_stall_apply: {
      people: ['applicant', 'create_user'],
      rows: [
        {
          ...first,
          apply_name: '毕业生旧书摆摊',
          stall_location: '图书馆东侧连廊',
          begin_time: day(3, '11:00'),
          end_time: day(3, '18:00'),
          stall_reason: '毕业在即，想把用过的教材和参考书低价转给学弟学妹，剩余的书捐给图书角。',
          business_scope: '旧教材、考试资料、小说',
          proc_state: '部门审核',
          create_time: day(-1, '16:20'),
        },
        {
          ...first,
          create_user: 'S2004',
          apply_type: '组织',
          applicant: 'S2004',
          apply_dept: '音乐社',
          apply_name: '音乐社招新',
          stall_location: '一食堂前广场',
          begin_time: day(6, '11:30'),
          end_time: day(6, '13:30'),
          noise_effect: '是',
          stall_reason: '秋季招新，现场弹唱并接受报名。',
          business_scope: '社团报名，不售卖商品',
          proc_state: '领导审批',
          create_time: day(-3, '09:40'),
        },
        {
          ...first,
          create_user: 'S2006',
          applicant: 'S2006',
          apply_dept: '经济管理系',
          apply_name: '手作饰品小摊',
          stall_location: '3号楼楼下',
          begin_time: day(-8, '17:00'),
          end_time: day(-8, '21:00'),
          stall_reason: '出售自己制作的手链和钥匙扣。',
          business_scope: '手作饰品',
          proc_state: '完成',
          create_time: day(-14, '20:05'),
        },
        {
          ...first,
          create_user: 'S2003',
          applicant: 'S2003',
          apply_name: '夜宵烧烤摊',
          stall_location: '南门主干道',
          begin_time: day(-5, '20:00'),
          end_time: day(-5, '23:30'),
          noise_effect: '是',
          traffic_block: '是',
          stall_reason: '为晚归同学提供夜宵。',
          business_scope: '烧烤、饮料',
          proc_state: '拒绝',
          create_time: day(-10, '12:15'),
        },
        {
          ...first,
          create_user: 'T1001',
          apply_type: '组织',
          applicant: 'T1001',
          apply_dept: '信息中心',
          apply_name: '校园网服务咨询台',
          stall_location: '教学楼A座大厅',
          begin_time: day(9, '09:00'),
          end_time: day(10, '17:00'),
          stall_reason: '新生网络账号开通与设备检测。',
          business_scope: '咨询服务',
          proc_state: '待提交',
          create_time: day(-2, '15:30'),
        },
      ].map((row, index) => ({
        ...row,
        apply_no: numbered('BT', index + 1),
        stall_img_url: 'F-stall',
      })),
      add(row) {
        row.apply_no = numbered('BT', row.id)
        row.apply_name = `${row.stall_location}摆摊`
      },
    },
    srv_qvfile_service: [
      { file_no: 'F-stall', src_name: '摊位位置.png', fileurl: picture('storefront') },
      { file_no: 'F-stall', src_name: '周边.png', fileurl: picture('map', 1) },
    ],
    userMenuService: [menu('摆摊申请', 'marketstallInfoList', 'storefront', { app_seq: 22 })],
  },
  processes: {
    'proc-oa-publicity-market-stall-apply': {
      title: '摆摊申请',
      about: 'apply_name',
      reasons: { 待提交: '请补充值班人员的联系方式', 拒绝: '主干道上不能摆摊，也不能用明火' },
    },
  },
})
