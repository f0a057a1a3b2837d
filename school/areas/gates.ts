// The gates of the buildings, and whom they let in.
import { menu, sample, type Area } from '../area'

const gates = (user_number: string, ...rows: [building: string, group: string, bind_state: string][]) =>
  rows.map(([building_name, gate_machine_group_name, bind_state]) => ({
    user_number,
    building_name,
    gate_machine_group_name,
    bind_state,
  }))

export default (): Area => ({
  tables: {
    srv_acs_gatemachine_group_bind_record: [
      ...gates('T1001', ['行政楼', '东门闸机', '绑定成功'], ['实训楼', '一层闸机', '部分失败']),
      ...gates('T1002', ['行政楼', '东门闸机', '绑定成功']),
      ...gates('S2001', ['1号宿舍楼', '正门闸机', '绑定成功'], ['图书馆', '入馆闸机', '待下发']),
    ],
    userMenuService: [menu('扫码测试', 'RichScanPage', 'scan', sample(900))],
  },
})
