import { datetime, departments, finder, input, select, text, textarea, user } from '../../runtime'

// The columns of an application to receive a visiting group.

const count = (label: string) => input(label, undefined, { inputType: 'number' })

/** The dictionary list with the choices for all `needs` of a visit. */
export const needType = 'NoFollow'
export const needs = {
  meeting_room: select('会议室', needType),
  computer: select('计算机', needType),
  projector: select('投影仪', needType),
  camera: select('摄像', needType),
  tea: select('茶水', needType),
  fruits: select('水果', needType),
  propaganda: select('宣传资料', needType),
  gift: select('礼品', needType),
  meals_arrange: select('用餐安排', needType),
  hotel_arrange: select('酒店安排', needType),
}

export interface Labels {
  host: string
  phone: string
  /** Whether the form requires a host. The field has a star in any case. */
  isHostChecked: boolean
}

/** In the order of form and detail. The server fills in `auser`, `dept_name` and `rece`: the names for the numbers. */
export const columnsWith = ({ host, phone, isHostChecked }: Labels) => ({
  apply_no: input('申请编号'),
  apply_name: input('申请名称'),
  apply_user: user('申请人'),
  auser: text('申请人'),
  guest_unit: input('来访单位'),
  team_leader_name: input('领队姓名'),
  team_leader_position: input('领队职务'),
  visitor_list: input('随行名单'),
  visitor_count: count('人数'),
  visitor_count_man: count('男士人数'),
  visitor_count_women: count('女士人数'),
  vehicle_arrange: input('车辆'),
  arrival_time: datetime('到达时间', undefined, { isOptional: true }),
  stay_time: count('停留时间(小时)'),
  rcpt_dept_id: finder('接待部门', departments),
  dept_name: text('接待部门'),
  recepter: user(host, { star: true, rules: { required: isHostChecked } }),
  rece: text(host),
  recepter_phone: input(phone, { required: true, maxlength: 20 }, { inputType: 'tel' }),
  entourage: input('陪同人员'),
  invest_content: textarea('考察内容'),
  invest_before: input('来访前的安排'),
  invest_mid: input('接待中的安排'),
  invest_leave: input('离开时安排'),
  ...needs,
  other: input('其他'),
  expense_belong_to: finder('费用归属', departments, { isOptional: true }),
  proc_state: text('审核状态', { sends: 'never' }),
  remark: textarea('备注'),
})

export type Name = keyof ReturnType<typeof columnsWith>
