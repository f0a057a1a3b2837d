// Online repair requests.
import { day, menu, type Area, type Ask } from '../area'
import type { Row } from '../query'

const faults = [
  ['S2001', '物业报修', '1号楼301', '13800002001', '宿舍洗手间水龙头关不紧，一直在滴水', '部门审核', -1],
  [
    'S2002',
    '通信网络报修',
    '3号楼205',
    '13800002002',
    '宿舍网络从昨晚开始无法连接，多台设备都试过了',
    '领导审批',
    -2,
  ],
  ['T1001', '办公设备报修', '行政楼二楼打印室', '13800000001', '打印机卡纸，重启后仍提示错误', '完成', -6],
  ['T1003', '基础设施报修', '教学楼B座403', '13800000003', '投影幕布无法收起', '拒绝', -9],
  [
    'S2002',
    '物业报修',
    '3号楼205',
    '13800002002',
    '晚上用电高峰时电压<220V，灯一直闪：\n1. 换过灯管，没有用\n2. 隔壁206也一样\n请在18:00以后来，白天宿舍没有人。',
    '待提交',
    -4,
  ],
]

export default (): Area => ({
  tables: {
    srv_oa_repair_srv_repair_apply: {
      rows: faults.map(
        ([contact_name, repair_type, repair_location, contact_phone, fault_desc, proc_state, days]) => ({
          create_user: contact_name,
          contact_name,
          repair_type,
          repair_location,
          contact_phone,
          fault_desc,
          proc_state,
          create_time: day(Number(days), '10:20'),
        }),
      ),
      add: nameContact,
      update: (_, changes, ask) => nameContact(changes, ask),
    },
    userMenuService: [menu('在线报修', 'repairApplyList', 'build', { app_seq: 10 })],
  },
  processes: {
    'proc-oa-repair-proc-repair-apply': {
      title: '在线报修',
      about: 'fault_desc',
      reasons: { 待提交: '请补充一张配电箱的照片', 拒绝: '还在保修期内，已请厂家处理' },
    },
  },
})

/** Fills in the contact's name. The app only sends the number. */
function nameContact(row: Row, { school }: Ask) {
  const contact = school.account(row.contact_name)
  if (contact) row.user_disp = contact.user_disp
}
