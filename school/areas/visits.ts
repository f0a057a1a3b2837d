// Applications to receive a visiting group.
import { day, menu, numbered, type Area, type Ask } from '../area'
import { isStaff } from '../owners'
import type { Row } from '../query'
import type { SchoolInfo } from '../schools'
import { numberOf, staff } from './accounts'
import { departmentName } from './departments'

const visits: [applicant: string, guest: string, purpose: string, state: string][] = [
  ['T1003', '临江职业技术学院', '课程建设', '部门审核'],
  ['T1006', '市学生资助中心', '资助工作', '领导审批'],
  ['T1001', '东湖软件园', '校企合作', '待提交'],
  ['T1001', '南山师范学院', '智慧校园建设', '完成'],
  ['T1001', '云帆培训学校', '机房管理', '拒绝'],
  ['T1001', '西江理工学院', '数据中心建设', '草稿'],
]

function visit([applicant, guest_unit, purpose, proc_state]: (typeof visits)[number], index: number): Row {
  const [, name, , dept_name, mobile] = staff.find(([number]) => number === applicant)!
  const filed = -19 - 5 * index
  return {
    apply_no: numbered('JD', index + 1),
    apply_name: `${guest_unit}来访`,
    apply_user: applicant,
    auser: name,
    guest_unit,
    team_leader_name: '高明',
    team_leader_position: '副院长',
    visitor_list: '林峰、何静、许文',
    visitor_count: 4,
    visitor_count_man: 3,
    visitor_count_women: 1,
    vehicle_arrange: '商务车一辆',
    arrival_time: day(filed + 25, '09:30'),
    stay_time: 3,
    rcpt_dept_id: numberOf(dept_name),
    dept_name,
    recepter: applicant,
    rece: name,
    recepter_phone: mobile,
    invest_content: `<p>交流<b>${purpose}</b>的经验，参观校园。</p>`,
    invest_mid: '行政楼座谈',
    meeting_room: '是',
    projector: '是',
    tea: '是',
    meals_arrange: '否',
    hotel_arrange: '否',
    expense_belong_to: numberOf(dept_name),
    create_user: applicant,
    create_time: day(filed, '14:10'),
    proc_state,
  }
}

function fillIn(row: Row, { school }: Ask) {
  row.apply_no = numbered('JD', row.id)
  row.auser = school.account(row.apply_user)?.user_disp
  row.rece = school.account(row.recepter)?.user_disp
  row.dept_name = departmentName(school, row.rcpt_dept_id)
}

export default ({ edition }: SchoolInfo): Area => ({
  tables: {
    srv_oa_reception_ofc_rcpt_apply: { rows: visits.map(visit), add: fillIn },
    userMenuService: [
      menu('公务接待', `${edition === 'dresk' ? 'dersk' : edition}VisitingApplyList`, 'people', {
        app_seq: 150,
        for: 'staff',
      }),
    ],
  },
  processes: {
    'proc-oa-reception-ofc-rcpt-apply': {
      title: '公务接待',
      about: 'apply_name',
      reasons: { 待提交: '请补充来访人员名单', 拒绝: '机房有考试数据，不接待参观' },
    },
  },
  rights: { srv_oa_reception_ofc_rcpt_apply_add: isStaff },
})
